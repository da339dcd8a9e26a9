import { assinaturaDoConteudoDoContracheque } from './assinaturas'
import { conferirContracheque } from './conferirContracheque'
import { type Contracheque, origemCongelada } from './contracheque'
import type { DocumentoDePagamento, OrigemDoContracheque } from './documento'

export interface EntradaDaPublicacao {
  id: string
  funcionarioId: string
  empresaId: string
  documento: DocumentoDePagamento
  hash: string
  origem?: OrigemDoContracheque
  /** O hash do que estava publicado quando se preparou, se já havia um. */
  publicadoAntes?: string
}

export interface PlanoDePublicacao {
  publicar: EntradaDaPublicacao[]
  iguais: number
  /** Trocam um publicado com outros números. */
  mudaram: number
  comCienciaPerdida: number
  /** Mesmos números de um que a pessoa já viu: ficam como estão, e contam também em `iguais`. */
  soIdentificacao: number
  /** Mesmos números de um que ninguém abriu: vão de novo, sem alarde. */
  atualizados: number
  semFechar: number
  /** Importados de quem já tem publicado o do fechamento do sistema, que é o que vale. */
  doFechamento: number
  naoFecham: { id: string; funcionarioId: string; nome: string; motivos: string[]; diferencaCentavos: number }[]
}

type Publicado = Pick<Contracheque, 'documento' | 'hash' | 'ciencia' | 'abertoEm'>

export const tomariaOLugarDoFechamento = (novo?: DocumentoDePagamento, publicado?: DocumentoDePagamento): boolean =>
  novo?.origem === 'importado' && publicado?.origem === 'congelado'

const mesmosNumeros = (um?: DocumentoDePagamento, outro?: DocumentoDePagamento): boolean =>
  assinaturaDoConteudoDoContracheque(um) === assinaturaDoConteudoDoContracheque(outro)

/** A pessoa já o abriu, ou deu ciência dele, com estes números. */
export const jaOViu = (publicado: Partial<Publicado>, novo?: DocumentoDePagamento): boolean =>
  !!(publicado.ciencia || publicado.abertoEm) && mesmosNumeros(publicado.documento, novo)

function decidir(plano: PlanoDePublicacao, entrada: EntradaDaPublicacao, publicado: Publicado): void {
  if (publicado.hash === entrada.hash) plano.iguais++
  else if (tomariaOLugarDoFechamento(entrada.documento, publicado.documento)) plano.doFechamento++
  else if (jaOViu(publicado, entrada.documento)) {
    plano.iguais++
    plano.soIdentificacao++
  } else if (!mesmosNumeros(publicado.documento, entrada.documento)) {
    plano.publicar.push(entrada)
    plano.mudaram++
    if (publicado.ciencia) plano.comCienciaPerdida++
  } else {
    plano.publicar.push(entrada)
    plano.atualizados++
  }
}

export function planoDePublicacaoDosContracheques(
  entradas: readonly EntradaDaPublicacao[],
  publicados: ReadonlyMap<string, Publicado>,
): PlanoDePublicacao {
  const congeladas = entradas.filter(({ origem }) => origemCongelada(origem))
  const plano: PlanoDePublicacao = {
    iguais: 0,
    mudaram: 0,
    comCienciaPerdida: 0,
    soIdentificacao: 0,
    atualizados: 0,
    doFechamento: 0,
    semFechar: entradas.length - congeladas.length,
    publicar: [],
    naoFecham: [],
  }
  for (const congelada of congeladas) {
    const { id, funcionarioId, documento } = congelada
    const { fecha, ...porQue } = conferirContracheque(documento)
    const publicado = publicados.get(id)
    const entrada = { ...congelada, publicadoAntes: publicado?.hash }
    if (!fecha) plano.naoFecham.push({ id, funcionarioId, nome: documento.pessoa.nome || 'Colaborador', ...porQue })
    else if (publicado) decidir(plano, entrada, publicado)
    else plano.publicar.push(entrada)
  }
  return plano
}

/** Do plano, o que ainda se publica: o que um colega publicou depois de ele se preparar, ou a pessoa abriu, fica como está. */
export const oQueAindaSePublica = (
  { publicar }: Pick<PlanoDePublicacao, 'publicar'>,
  publicados: ReadonlyMap<string, Publicado>,
): EntradaDaPublicacao[] =>
  planoDePublicacaoDosContracheques(
    publicar.filter(({ id, publicadoAntes }) => publicados.get(id)?.hash === publicadoAntes),
    publicados,
  ).publicar
