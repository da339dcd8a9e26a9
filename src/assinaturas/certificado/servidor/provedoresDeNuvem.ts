/*
 * Talks OAuth to the cloud certificate providers listed in the vault: offers the enabled ones,
 * builds the address that sends the person to one, and trades the code that comes back for their
 * certificate and a function that signs with it. A trip starts with acharProvedor and novaIda, and
 * the segredo made there has to be kept until the return, because abrirNaNuvem must present it
 * along with the code. Both legs derive the same return address from enderecoPublico. The provider
 * calls go through pedir, which turns a bad status or an unreadable body into one message for the
 * person.
 */
import { createHash, randomBytes } from 'node:crypto'
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { VistaDeQuemAssina } from '../../contratos'
import { ENDERECO_DA_VOLTA } from '../voltaDaNuvem'

/** No cofre da plataforma: os provedores de certificado em nuvem, com as credenciais deste sistema em cada um. */
export const PROVEDORES_NO_COFRE = 'provedores-de-certificado'

export interface ProvedorDeNuvem {
  id: string
  nome: string
  /**
   * Entries with false stay in the vault but are neither offered nor found by acharProvedor.
   */
  ligado: boolean
  /** Até antes de "/oauth". */
  endereco: string
  clientId: string
  clientSecret: string
}

type ComCofre = Pick<Meios, 'cofre'>
type ComSaida = Pick<Meios, 'saida' | 'ajustes'>

/**
 * A vault without this entry counts as an empty list, so callers see no providers instead of an
 * error.
 */
const ligados = async ({ cofre }: ComCofre): Promise<ProvedorDeNuvem[]> =>
  ((await cofre.ler<ProvedorDeNuvem[]>('', PROVEDORES_NO_COFRE)) ?? []).filter(({ ligado }) => ligado)

/** Sem o endereço público, o provedor não teria para onde devolver a pessoa. */
export const provedoresParaAssinar = async (
  meios: ComCofre & ComSaida,
): Promise<VistaDeQuemAssina['eu']['provedoresDeNuvem']> =>
  meios.ajustes.enderecoPublico ? (await ligados(meios)).map(({ id, nome }) => ({ id, nome })) : []

/**
 * Searches the enabled providers again at each call, so one switched off after it was offered is
 * refused here.
 */
export async function acharProvedor(meios: ComCofre, id: string): Promise<ProvedorDeNuvem> {
  const achado = (await ligados(meios)).find(um => um.id === id)
  if (!achado) throw recusa('Este provedor de certificado já não está disponível. Escolha outra forma de assinar.')
  return achado
}

/**
 * The base64url alphabet has no "+", "/" or "=", as PKCE requires of the challenge.
 */
const emTexto = (bytes: Uint8Array): string => Buffer.from(bytes).toString('base64url')
/**
 * OAuth demands the same redirect_uri in the authorization and in the token request; building both
 * here keeps them identical.
 */
const volta = ({ ajustes }: Pick<Meios, 'ajustes'>): string => `${ajustes.enderecoPublico}${ENDERECO_DA_VOLTA}`

/** O que só este servidor sabe de uma ida ao provedor. */
export interface IdaAoProvedor {
  psc: string
  estado: string
  /**
   * Stays out of the URL: the provider first sees only its SHA-256, and the value itself when the
   * code is exchanged.
   */
  segredo: string
}

export function novaIda(
  meios: Pick<Meios, 'ajustes'>,
  { id, endereco, clientId }: ProvedorDeNuvem,
  cpf: string,
): { ida: IdaAoProvedor; url: string } {
  // 24 bytes become 32 characters and 48 become 64, which fits the 43 to 128 characters PKCE
  // allows for a verifier.
  const ida = { psc: id, estado: emTexto(randomBytes(24)), segredo: emTexto(randomBytes(48)) }
  const consulta = new URLSearchParams({
    response_type: 'code',
    client_id: clientId,
    redirect_uri: volta(meios),
    state: ida.estado,
    scope: 'single_signature',
    login_hint: cpf,
    code_challenge: emTexto(createHash('sha256').update(ida.segredo).digest()),
    code_challenge_method: 'S256',
  })
  return { ida, url: `${endereco}/oauth/authorize?${consulta}` }
}

const NAO_DEU = 'O provedor do seu certificado não respondeu como devia. Tente de novo, ou use outra forma de assinar.'

/**
 * The cast to T checks nothing at run time, which is why callers declare the fields optional and
 * test them before use. The 30-second limit comes after the spread, so it wins over one set in
 * pedido.
 */
async function pedir<T>({ saida }: ComSaida, url: string, pedido: Parameters<Meios['saida']['chamar']>[1]): Promise<T> {
  const { status, corpo } = await saida.chamar(url, { ...pedido, prazoMs: 30_000 })
  if (status < 200 || status > 299) throw new ErroDaNuvem('failed-precondition', NAO_DEU, { status })
  try {
    return JSON.parse(corpo.toString()) as T
  } catch {
    throw recusa(NAO_DEU)
  }
}

export interface CertificadoNaNuvem {
  alias: string
  der: Uint8Array
  /**
   * Takes the data itself, not its digest: the SHA-256 is computed inside.
   */
  assinar: (dados: Uint8Array) => Promise<Uint8Array>
}

/** DOC-ICP-17.01: troca o código da volta pelo certificado da pessoa, e pela assinatura de um resumo. */
export async function abrirNaNuvem(
  meios: ComSaida,
  { endereco, clientId, clientSecret }: ProvedorDeNuvem,
  { code, segredo }: { code: string; segredo: string },
): Promise<CertificadoNaNuvem> {
  const { access_token: token } = await pedir<{ access_token?: string }>(meios, `${endereco}/oauth/token`, {
    method: 'POST',
    headers: { 'content-type': 'application/x-www-form-urlencoded' },
    body: new URLSearchParams({
      grant_type: 'authorization_code',
      client_id: clientId,
      client_secret: clientSecret,
      code,
      redirect_uri: volta(meios),
      code_verifier: segredo,
    }).toString(),
  })
  if (!token) throw recusa(NAO_DEU)
  const headers = { authorization: `Bearer ${token}`, 'content-type': 'application/json' }
  const { certificates } = await pedir<{ certificates?: { alias: string; certificate: string }[] }>(
    meios,
    `${endereco}/oauth/certificate-discovery`,
    { headers },
  )
  // When several certificates come back, the first one is used, and its alias goes with every
  // signature request.
  const [achado] = certificates ?? []
  if (!achado) throw recusa('O provedor não encontrou um certificado seu.')
  const { alias, certificate } = achado
  // Armour lines and whitespace are removed before decoding, so PEM text and bare base64 both
  // yield the DER bytes.
  return {
    alias,
    der: new Uint8Array(Buffer.from(certificate.replace(/-----[^-]+-----|\s/g, ''), 'base64')),
    // Works through the token obtained above, so it is usable only while the provider still
    // accepts that token. The document data stays here; only its digest is sent.
    async assinar(dados) {
      const resumo = {
        id: '1',
        alias,
        hash: createHash('sha256').update(dados).digest('base64'),
        hash_algorithm: '2.16.840.1.101.3.4.2.1',
        signature_format: 'RAW',
      }
      const { signatures } = await pedir<{ signatures?: { id: string; raw_signature: string }[] }>(
        meios,
        `${endereco}/oauth/signature`,
        { method: 'POST', headers, body: JSON.stringify({ hashes: [resumo] }) },
      )
      // The answer is matched by the id sent, not by position, and a missing or empty signature is
      // refused.
      const feita = signatures?.find(({ id }) => id === resumo.id)?.raw_signature
      if (!feita) throw recusa(NAO_DEU)
      return new Uint8Array(Buffer.from(feita.replace(/\s/g, ''), 'base64'))
    },
  }
}
