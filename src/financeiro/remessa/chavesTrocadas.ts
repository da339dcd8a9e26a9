import { noServidor } from '@nuvem/cliente/funcoes'
import { comoLista } from '@nuvem/comum/valores'
import { rotuloDoCampo, textoDoValor } from '@/data/trilha/campos'
import type { Mudanca, RegistroDeAuditoria } from '@/data/trilha/mudanca'
import type { Fornecedor } from '../fornecedores/tipos'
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

const CHAVE_PIX = rotuloDoCampo('chavePix')
const EM_BRANCO = textoDoValor('chavePix', '')
/** A conta passa a ser do cadastro que tiver o mesmo documento, ou o mesmo nome. */
const DO_APAGADO = 'a de um cadastro que se apagou'

/** A chave que deixou de valer com este registro da trilha, se alguma deixou. */
export const chaveDeAntes = ({ acao, mudancas }: Pick<RegistroDaTroca, 'acao' | 'mudancas'>): string | undefined =>
  acao === 'exclusao' ? DO_APAGADO : comoLista<Mudanca>(mudancas).find(({ campo }) => campo === CHAVE_PIX)?.antes

/** Os registros da trilha do fornecedor, e do que a conta dizia, do mais antigo ao último. */
export function chaveTrocada(
  { nome, chavePix = '' }: Pick<Fornecedor, 'nome' | 'chavePix'>,
  { instante, aprovada }: DesdeQuando,
  registros: readonly RegistroDaTroca[],
): ChaveTrocada | null {
  const trocas = registros.flatMap(registro => {
    const { id, quando, quemNome } = registro
    const era = quando > instante ? chaveDeAntes(registro) : undefined
    return era === undefined ? [] : { id, era, por: quemNome, em: quando }
  })
  const primeira = trocas.find(({ era }) => aprovada || era !== EM_BRANCO)
  if (!primeira) return null
  const { era } = primeira
  const estavaEmBranco = era === EM_BRANCO
  if (!estavaEmBranco && normalizarChaveDaRemessa(era) === normalizarChaveDaRemessa(chavePix)) return null
  return { id: trocas.at(-1)!.id, nome, era: estavaEmBranco ? '' : era, agora: chavePix, trocas }
}

export const lerChavesTrocadas = noServidor<typeof import('./servidor/chavesTrocadas.funcao')>('chavesTrocadas')
