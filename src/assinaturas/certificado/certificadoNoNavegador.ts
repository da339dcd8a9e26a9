/*
 * Opens an A1 certificate file in the browser and returns an object that signs with its key. The
 * file is checked, decoded, matched to its private key and tested for expiry; only then does the
 * key move into WebCrypto, which does the signing, and its node-forge copy is wiped. Refusals are
 * raised as ErroDoCertificadoNoAparelho with a sentence for the person. The signer stays usable
 * until esquecer is called.
 */
import forge from 'node-forge'
import { diaBr } from '@/data/calendario/textos'
import { ErroDoCertificadoNoAparelho } from './erroDoCertificado'

const { asn1, pki, pkcs12, util } = forge
type Asn1 = forge.asn1.Asn1
type Bolsa = forge.pkcs12.Bag

export const MAX_PFX_BYTES = 204_800
const MAX_ITERACOES_PFX = 100_000
const MAXIMO_DE_CERTIFICADOS = 6

export interface AssinadorDoCertificado {
  /** Em DER e Base64; o primeiro é o da chave. */
  certificados: string[]
  titular: string
  emissor: string
  validoAte: string
  assinar: (paraAssinar: string) => Promise<string>
  /** Daqui em diante, já não assina. */
  esquecer: () => void
}

const NAO_ABRIU = 'Não consegui abrir este arquivo como certificado A1 (.pfx ou .p12).'
const SENHA_ERRADA = 'A senha do certificado não confere. Confira e tente de novo.'
const VOLTAS_DEMAIS =
  'Este arquivo de certificado está fora do padrão (voltas demais na senha). Exporte o certificado de novo pela certificadora.'
/**
 * These two match node-forge's English error messages. If a new version rewords them, the person
 * gets NAO_ABRIU instead of the precise reason.
 */
const DAS_VOLTAS = /iteration count/i
const DA_SENHA = /mac|password|integrity|invalid|decrypt/i
/**
 * Spreading a whole file into one call could exceed the engine's argument limit. A file of 204,800
 * bytes goes through in seven slices.
 */
const FATIA = 32_768
const ALGORITMO = { name: 'RSASSA-PKCS1-v1_5', hash: 'SHA-256' }

/**
 * Callers write "return recusar" where TypeScript has to see that the flow ends, as it does not
 * infer that from this arrow function.
 */
const recusar = (frase: string): never => {
  throw new ErroDoCertificadoNoAparelho(frase)
}

function emTextoBinario(bytes: Uint8Array): string {
  let texto = ''
  for (let i = 0; i < bytes.length; i += FATIA) texto += String.fromCharCode(...bytes.subarray(i, i + FATIA))
  return texto
}
/**
 * Expects one character per byte, codes 0 to 255, as forge and atob produce; higher codes would
 * wrap around.
 */
const emBytes = (binario: string): Uint8Array<ArrayBuffer> => Uint8Array.from(binario, c => c.charCodeAt(0))

// Um arquivo malicioso pede voltas sem fim para a senha, e a página parava.
Reflect.set(Reflect.get(pki, 'pbe'), 'maxIterations', MAX_ITERACOES_PFX)

function lerBolsas(bytes: Uint8Array, senha: string): Bolsa[] {
  let estrutura: Asn1
  try {
    estrutura = asn1.fromDer(emTextoBinario(bytes))
  } catch {
    return recusar(NAO_ABRIU)
  }
  // Nos arquivos em AES a cifra quer a senha em UTF-8 e o selo em UTF-16: com acento, só se abre sem o selo.
  const emUtf8 = util.encodeUtf8(senha)
  // A PFX holds version, content and an optional MAC, in that order, so keeping two parts drops
  // the MAC.
  const partes = Array.isArray(estrutura.value) ? estrutura.value.slice(0, 2) : []
  // An ASCII password is the same in UTF-8 and gets a single attempt. With an accent, such as "é",
  // which becomes two characters, a second attempt follows.
  const jeitos = [
    [estrutura, senha] as const,
    ...(emUtf8 === senha ? [] : [[{ ...estrutura, value: partes }, emUtf8] as const]),
  ]
  let falha: unknown
  for (const [conteudo, segredo] of jeitos)
    try {
      return pkcs12.pkcs12FromAsn1(conteudo, false, segredo).safeContents.flatMap(({ safeBags }) => safeBags)
    } catch (erro) {
      // Keeps the first failure, which comes from the complete file with the password as typed.
      falha ??= erro
    }
  const { message } = falha as Error
  // Tested before DA_SENHA, whose words are broad enough to catch other messages. No return is
  // needed, since recusar throws.
  if (DAS_VOLTAS.test(message)) recusar(VOLTAS_DEMAIS)
  return recusar(DA_SENHA.test(message) ? SENHA_ERRADA : NAO_ABRIU)
}

/**
 * Keeps what comes before the colon: "ANA LIMA:52998224725" gives "ANA LIMA". A name without CN
 * gives an empty string.
 */
const nomeDe = (nomes: forge.pki.Certificate['subject']): string =>
  String(nomes.getField('CN')?.value ?? '')
    .split(':')[0]!
    .trim()

/** A chave entra no cofre do navegador, de onde ninguém a tira, e some de onde estava. */
async function guardarChave(chave: forge.pki.rsa.PrivateKey, todas: forge.pki.rsa.PrivateKey[]): Promise<CryptoKey> {
  // WebCrypto imports PKCS#8, so the bare RSA key is wrapped first.
  const pkcs8 = emBytes(asn1.toDer(pki.wrapRsaPrivateKey(pki.privateKeyToAsn1(chave))).getBytes())
  try {
    // The false makes the key non-extractable. The await holds back the cleanup below until the
    // import has settled.
    return await crypto.subtle.importKey('pkcs8', pkcs8, ALGORITMO, false, ['sign'])
  } finally {
    pkcs8.fill(0)
    // Clears each key found in the file, not just the chosen one, and does so even when the import
    // fails. After this the forge keys cannot sign.
    for (const uma of todas)
      for (const parte of ['d', 'p', 'q', 'dP', 'dQ', 'qInv'] as const) Reflect.set(uma, parte, null)
  }
}

/** Abre um certificado A1 neste aparelho: nem o arquivo, nem a senha, nem a chave saem dele. */
export async function abrirCertificado(
  bytes: Uint8Array,
  senha = '',
  agora = Date.now(),
): Promise<AssinadorDoCertificado> {
  if (!bytes.length) recusar('Escolha o arquivo do certificado (.pfx ou .p12).')
  if (bytes.length > MAX_PFX_BYTES) recusar('Este arquivo é grande demais para ser um certificado A1 (.pfx ou .p12).')
  // Also missing outside secure contexts. Checked before the file is decrypted, so no key is
  // opened in vain.
  if (!globalThis.crypto?.subtle)
    recusar(
      'Este navegador não consegue assinar com certificado. Tente pelo Chrome, Edge, Safari ou Firefox atualizados.',
    )
  const bolsas = lerBolsas(bytes, senha)
  const { certBag, pkcs8ShroudedKeyBag, keyBag } = pki.oids
  const dos = (tipo: string | undefined) => bolsas.filter(({ type }) => type === tipo)
  const certificados = dos(certBag)
  const bolsasDeChave = [...dos(pkcs8ShroudedKeyBag), ...dos(keyBag)]
  if (!certificados.length) recusar('O arquivo não tem certificado dentro.')
  if (!bolsasDeChave.length)
    recusar('O arquivo não tem a chave do certificado. Exporte o certificado A1 COM a chave (.pfx).')
  const chaves = bolsasDeChave.flatMap(({ key }) => (key ? [key as forge.pki.rsa.PrivateKey] : []))
  if (!chaves.length) recusar('Só certificados com chave RSA podem assinar por aqui (é o padrão do e-CPF A1).')

  // The order of the bags does not say which certificate owns a key, so they are paired by modulus
  // and exponent. The first certificate with a match wins, and one without a readable RSA public
  // key is skipped.
  const [par] = certificados.flatMap(bolsa => {
    const publica = bolsa.cert?.publicKey as forge.pki.rsa.PublicKey | undefined
    const chave = publica && chaves.find(({ n, e }) => n.equals(publica.n) && e.equals(publica.e))
    return chave ? { bolsa, certificado: bolsa.cert!, chave } : []
  })
  if (!par) return recusar('A chave do arquivo não é a deste certificado. Exporte o certificado de novo.')
  const { notAfter } = par.certificado.validity
  if (notAfter.getTime() < agora)
    recusar(`Este certificado venceu em ${diaBr(notAfter.toISOString())}. Use um certificado válido.`)

  // Has to come after the checks above, because it destroys the forge copies of the keys.
  let chave: CryptoKey | null = await guardarChave(par.chave, chaves)
  // The key's certificate goes first and the others keep their file order, up to six in total: of
  // eight, the last two are left out.
  return {
    certificados: [par.bolsa, ...certificados.filter(outra => outra !== par.bolsa)]
      .slice(0, MAXIMO_DE_CERTIFICADOS)
      .map(({ cert, asn1: der }) => btoa(asn1.toDer(cert ? pki.certificateToAsn1(cert) : der).getBytes())),
    titular: nomeDe(par.certificado.subject),
    emissor: nomeDe(par.certificado.issuer),
    validoAte: notAfter.toISOString(),
    async assinar(paraAssinar) {
      if (!chave) return recusar('O certificado foi fechado. Abra de novo.')
      // WebCrypto does the SHA-256 itself, so paraAssinar is the Base64 of the data, not of its
      // digest.
      const assinatura = await crypto.subtle.sign(ALGORITMO.name, chave, emBytes(atob(paraAssinar)))
      return btoa(emTextoBinario(new Uint8Array(assinatura)))
    },
    esquecer() {
      chave = null
    },
  }
}
