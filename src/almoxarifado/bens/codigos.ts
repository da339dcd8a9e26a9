import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import type { Ativo } from '../tipos'

const CAMINHO = '/app/equipamentos?bem='

export const caminhoDaEtiqueta = (ativoId: string): string => CAMINHO + encodeURIComponent(ativoId)

/** O que o QR da etiqueta diz: a câmera de qualquer telefone abre a ficha do bem. */
export const enderecoDaEtiqueta = ({ id }: Pick<Ativo, 'id'>): string =>
  enderecoPublicoDoSistema() + caminhoDaEtiqueta(id)

const ETIQUETA = /^https?:\/\/[^/\s]+\/app\/equipamentos\?bem=([^&#\s]+)$/i
/** As etiquetas já coladas antes do endereço. */
const ETIQUETA_ANTIGA = 'ZOLT-ATIVO'

/** O bem de uma etiqueta lida; nulo quando o texto não é uma. */
export function lerEtiqueta(texto: string): string | null {
  const [, codificado] = ETIQUETA.exec(texto.trim()) ?? []
  if (codificado) {
    try {
      return decodeURIComponent(codificado) || null
    } catch {
      return null
    }
  }
  const [prefixo, id] = texto.split('|')
  return prefixo === ETIQUETA_ANTIGA && id ? id : null
}

/** Quem digita um código larga os pontos e os traços. */
export const normalizarCodigo = (texto: string | null | undefined): string =>
  (texto ?? '').replace(/[^A-Za-z0-9]/g, '').toUpperCase()

export type PorOndeSeAchou = 'etiqueta' | 'patrimonio' | 'plaqueta-antiga' | 'serie'

export type ResultadoDaBusca<B> =
  | { bem: B; porOnde: PorOndeSeAchou }
  | { bem: null; motivo: string /** Há mais de um bem com este código. */; repetido?: true }

const MENOR_CODIGO = 2
const MENOR_SERIE = 4

const emUso = ({ estado }: Pick<Ativo, 'estado'>): boolean => estado !== 'baixado'

type ComCodigos = Pick<Ativo, 'id' | 'patrimonio' | 'codigoAntigo' | 'serie' | 'imei' | 'estado'>

/** O bem de um código lido ou digitado, entre todos os da empresa, baixados também. */
export function acharBemPeloCodigo<B extends ComCodigos>(texto: string, acervo: readonly B[]): ResultadoDaBusca<B> {
  const digitado = texto.trim()
  if (!digitado) return { bem: null, motivo: 'Nada foi lido.' }
  const daEtiqueta = lerEtiqueta(texto)
  if (daEtiqueta !== null) {
    const bem = acervo.find(({ id }) => id === daEtiqueta)
    return bem
      ? { bem, porOnde: 'etiqueta' }
      : { bem: null, motivo: 'Esta etiqueta não é de nenhum bem desta empresa.' }
  }
  const codigo = normalizarCodigo(digitado)
  if (codigo.length < MENOR_CODIGO) return { bem: null, motivo: `“${digitado}” não é o número de nenhum bem.` }

  const procurar = (
    porOnde: PorOndeSeAchou,
    tem: (bem: B) => boolean,
    oQue: string,
    procurePor: string,
  ): ResultadoDaBusca<B> | null => {
    const achados = acervo.filter(tem)
    if (achados.length > 1)
      return {
        bem: null,
        motivo: `${achados.length} bens têm ${oQue} “${digitado}”. Procure ${procurePor}.`,
        repetido: true,
      }
    return achados[0] ? { bem: achados[0], porOnde } : null
  }
  const peloTipo = 'pelo tipo ou pela série'
  const igual = (valor: string | undefined) => normalizarCodigo(valor) === codigo
  return (
    procurar('patrimonio', ({ patrimonio }) => igual(patrimonio), 'o código', peloTipo) ??
    procurar('plaqueta-antiga', ({ codigoAntigo }) => igual(codigoAntigo), 'o código', peloTipo) ??
    (codigo.length >= MENOR_SERIE
      ? procurar(
          'serie',
          bem => emUso(bem) && (igual(bem.serie) || igual(bem.imei)),
          'a série',
          'pelo número de patrimônio',
        )
      : null) ?? { bem: null, motivo: `“${digitado}” não é o código de nenhum bem desta empresa.` }
  )
}

export interface BemComMesmaSerie<B> {
  ativo: B
  campo: 'série' | 'IMEI'
}

/** Os bens em uso que já têm esta série ou este IMEI, em qualquer dos dois campos: quem digita os troca. */
export function ativosComMesmaSerie<B extends ComCodigos>(
  acervo: readonly B[],
  { serie, imei, ignorarId }: { serie?: string; imei?: string; ignorarId?: string },
): BemComMesmaSerie<B>[] {
  const chaves = (
    [
      [normalizarCodigo(serie), 'série'],
      [normalizarCodigo(imei), 'IMEI'],
    ] as const
  ).filter(([chave]) => chave.length >= MENOR_SERIE)
  if (!chaves.length) return []
  return acervo.flatMap(ativo => {
    if (ativo.id === ignorarId || !emUso(ativo)) return []
    const dele = [normalizarCodigo(ativo.serie), normalizarCodigo(ativo.imei)]
    const campo = chaves.find(([chave]) => dele.includes(chave))?.[1]
    return campo ? [{ ativo, campo }] : []
  })
}
