# Throw-away certificates for https://localhost.
import ssl
import subprocess

CONFIG = """[req]
distinguished_name = name
[name]
[authority]
basicConstraints = critical, CA:TRUE
subjectKeyIdentifier = hash
[server]
basicConstraints = critical, CA:FALSE
subjectAltName = DNS:localhost
"""


NEW_KEY = "-newkey ec -pkeyopt ec_paramgen_curve:prime256v1 -nodes -days 30".split()


# Of an authority of its own, FOLDER/NAME.pem, which is known to nobody else.
def context(folder, name):
    config, authority, server = folder / "openssl.cnf", folder / f"{name}.pem", folder / f"{name}-server.pem"
    config.write_text(CONFIG)

    def make(kind, subject, file, *more):
        command = ["openssl", "req", "-x509", "-config", config, "-extensions", kind, "-subj", f"/CN={subject}"]
        subprocess.run([*command, *NEW_KEY, "-keyout", f"{file}.key", "-out", file, *more],
                       check=True, stderr=subprocess.DEVNULL)

    make("authority", f"{name} authority", authority)
    make("server", "localhost", server, "-CA", authority, "-CAkey", f"{authority}.key")
    context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
    context.load_cert_chain(server, f"{server}.key")
    return context
