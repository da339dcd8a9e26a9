import { X509Certificate } from 'node:crypto'
import { recusa } from '@nuvem/comum/erros'

/** Em PEM, as raízes em que se confia, e as autoridades que vierem com elas. */
export interface Raizes {
  /** Da ICP-Brasil. */
  certificado: string[]
  /** Da conta do governo. */
  govbr: string[]
}

export type EspecieDeCertificado = keyof Raizes

const MAIOR_CADEIA = 8

const vale = ({ validFrom, validTo }: X509Certificate, agora: number): boolean =>
  Date.parse(validFrom) <= agora && agora <= Date.parse(validTo)

const emitiu = (acima: X509Certificate, abaixo: X509Certificate): boolean =>
  acima.ca && abaixo.checkIssued(acima) && abaixo.verify(acima.publicKey)

/** Do certificado até uma raiz de confiança, sem ela; nulo quando não chega lá. */
function subir(
  dele: X509Certificate,
  raizes: readonly X509Certificate[],
  outros: readonly X509Certificate[],
  agora: number,
): X509Certificate[] | null {
  const cadeia = [dele]
  for (;;) {
    const ultimo = cadeia.at(-1)!
    if (!vale(ultimo, agora) || cadeia.length > MAIOR_CADEIA) return null
    if (raizes.some(raiz => vale(raiz, agora) && emitiu(raiz, ultimo))) return cadeia
    const acima = outros.find(outro => !cadeia.includes(outro) && emitiu(outro, ultimo))
    if (!acima) return null
    cadeia.push(acima)
  }
}

export interface CadeiaConferida {
  especie: EspecieDeCertificado
  /** Em DER: o da pessoa, e as autoridades até à raiz, que entra por último. */
  cadeia: Uint8Array[]
}

/** O que a pessoa manda junto só serve de caminho: a confiança vem das raízes deste servidor. */
export function conferirCadeia(
  [titular, ...outros]: readonly Uint8Array[],
  raizes: Raizes,
  agora = Date.now(),
): CadeiaConferida {
  const ler = (der: Uint8Array | string) => new X509Certificate(der)
  const dele = ler(titular!)
  if (Date.parse(dele.validTo) < agora) throw recusa('Este certificado já venceu. Use um que esteja valendo.')
  if (!dele.ca)
    for (const especie of ['certificado', 'govbr'] as const) {
      const confiadas = raizes[especie].map(ler)
      const cadeia = subir(dele, confiadas, outros.map(ler), agora)
      const ultimo = cadeia?.at(-1)
      if (!cadeia || !ultimo) continue
      const raiz = confiadas.find(uma => emitiu(uma, ultimo))!
      return { especie, cadeia: [...cadeia, raiz].map(({ raw }) => new Uint8Array(raw)) }
    }
  throw recusa('Este certificado não é da ICP-Brasil nem da conta do governo: o sistema não pode confiar nele.')
}
