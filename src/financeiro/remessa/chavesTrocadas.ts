import { noServidor } from '@nuvem/cliente/funcoes'
import { comoLista } from '@nuvem/comum/valores'
import { rotuloDoCampo, textoDoValor } from '@/data/trilha/campos'
import type { Mudanca, RegistroDeAuditoria } from '@/data/trilha/mudanca'
import type { DADOS_DE_PAGAMENTO, Fornecedor } from '../fornecedores/tipos'
import { normalizarChaveDaRemessa } from './pagamentos'

/** A chave de quem recebe já não é a de quando a conta se aprovou, ou a da última vez: o golpe mais comum é pedir que se troque. */
export interface ChaveTrocada {
  /** O da última troca: se a chave muda outra vez, confere-se de novo. */
  id: string
  nome: string
  era: string
  agora: string
  trocas: { por: string; em: string }[]
}

export type RegistroDaTroca = Pick<RegistroDeAuditoria, 'quando' | 'quemNome' | 'acao' | 'mudancas' | 'origem'> & {
  id: string
}

/** O momento em que alguém disse que se podia pagar, esta conta ou a última: a troca que vem depois confere-se. */
export interface DesdeQuando {
  instante: string
  /** Sem aprovação, preencher depois a chave que faltava não é trocá-la. */
  aprovada: boolean
}

type DadoDePagamento = (typeof DADOS_DE_PAGAMENTO)[number]

const EM_BRANCO = textoDoValor('chavePix', '')
/** A conta passa a ser do cadastro que tiver o mesmo documento, ou o mesmo nome. */
const DO_APAGADO = 'a de um cadastro que se apagou'

/** A chave, ou outro dado por onde se paga, que deixou de valer com este registro da trilha, se deixou. */
export const chaveDeAntes = (
  { acao, mudancas }: Pick<RegistroDaTroca, 'acao' | 'mudancas'>,
  dado: DadoDePagamento = 'chavePix',
): string | undefined =>
  acao === 'exclusao'
    ? DO_APAGADO
    : comoLista<Mudanca>(mudancas).find(({ campo }) => campo === rotuloDoCampo(dado))?.antes

const comparavel = (dado: DadoDePagamento, valor: string) =>
  dado === 'chavePix' ? normalizarChaveDaRemessa(valor) : valor.replace(/\W/g, '')

/** Os registros da trilha do fornecedor, e do que a conta dizia, do mais antigo ao último. */
export function chaveTrocada(
  fornecedor: Pick<Fornecedor, 'nome' | DadoDePagamento>,
  { instante, aprovada }: DesdeQuando,
  registros: readonly RegistroDaTroca[],
  dado: DadoDePagamento = 'chavePix',
): ChaveTrocada | null {
  const { nome, [dado]: agora = '' } = fornecedor
  const trocas = registros.flatMap(registro => {
    const { id, quando, quemNome } = registro
    const era = quando > instante ? chaveDeAntes(registro, dado) : undefined
    return era === undefined ? [] : { id, era, por: quemNome, em: quando }
  })
  const primeira = trocas.find(({ era }) => aprovada || era !== EM_BRANCO)
  if (!primeira) return null
  const { era } = primeira
  const estavaEmBranco = era === EM_BRANCO
  if (!estavaEmBranco && comparavel(dado, era) === comparavel(dado, agora)) return null
  return { id: trocas.at(-1)!.id, nome, era: estavaEmBranco ? '' : era, agora, trocas }
}

export const lerChavesTrocadas = noServidor<typeof import('./servidor/chavesTrocadas.funcao')>('chavesTrocadas')

export const lerTrocasDoFornecedor =
  noServidor<typeof import('./servidor/trocasDoFornecedor.funcao')>('trocasDoFornecedor')
