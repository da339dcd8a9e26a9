import { jsonCanonico } from './assinaturas'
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

/** Sem as referências: a Pré-folha escreve "7,5h" onde o publicado diz "7,5 h". */
const valoresDe = ({ totalProventos, totalDescontos, liquido, verbas }: DocumentoDePagamento): string => {
  const linhas = verbas.map(({ descricao, provento, desconto }) => [descricao, provento, desconto])
  return jsonCanonico([totalProventos, totalDescontos, liquido, linhas])
}

/** O que se imprime: o papel que a pessoa conferiu, enquanto os valores são os de agora. */
export const oConferidoOuODeAgora = (doc: DocumentoDePagamento, publicado?: Publicado | null): DocumentoDePagamento =>
  publicado?.ciencia && valoresDe(publicado.documento) === valoresDe(doc) ? comACiencia(publicado, doc.empresa) : doc
