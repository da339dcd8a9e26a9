import { assinaturaDoConteudoDoContracheque as assinatura } from './assinaturas'
import type { Contracheque } from './contracheque'
import type { DocumentoDePagamento, EmpresaDoContracheque } from './documento'

type Publicado = Pick<Contracheque, 'documento' | 'hash' | 'ciencia'>

/** O papel como a pessoa o leu, com a resposta dela, se a deu. A marca, que o guardado não leva, é a da empresa de hoje. */
export const comACiencia = (
  { documento, hash, ciencia }: Publicado,
  { logo, cor }: Pick<EmpresaDoContracheque, 'logo' | 'cor'>,
): DocumentoDePagamento => ({
  ...documento,
  empresa: { ...documento.empresa, logo: logo ?? null, cor: cor ?? null },
  ...(ciencia && { recebido: { em: ciencia.em, codigo: (ciencia.hash || hash).slice(0, 12) } }),
})

/** O que se imprime: o papel que a pessoa conferiu, enquanto os valores são os de agora. */
export const oConferidoOuODeAgora = (doc: DocumentoDePagamento, publicado?: Publicado | null): DocumentoDePagamento =>
  publicado?.ciencia && assinatura(publicado.documento) === assinatura(doc) ? comACiencia(publicado, doc.empresa) : doc
