/*
 * Turns one line, whatever its source, into the body of an entry or a refusal with its sentence.
 * The line is merged with the person and the batch's context into a request; a chosen rubric then
 * fills in nature and amount, the leave permission is checked, and montarLancamento does the
 * remaining checks and builds the body. The first refusal ends the path.
 */
import type { OpcaoDeLancamento } from '@/convencoes/rubricas/rubricasLancaveis'
import { type DigitadoNaRubrica, valorDoLancamento } from '@/convencoes/rubricas/valorDoLancamento'
import type { Mes } from '@/data/calendario/dias'
import { type Montagem, recusado } from '../montagem'
import { montarLancamento } from './montarLancamento'
import { recusaDoAfastamento } from './permissaoDoAfastamento'
import type {
  CorpoDoLancamento,
  LancamentoDaPrevia,
  MesFechado,
  PedidoDeLancamento,
  RubricaDoLancamento,
} from './tipos'

export interface PessoaDoMes {
  id: string
  nome: string
  empresaId?: string
  cpf?: string
  matricula?: string
  /** O do contrato no mês, inteiro. */
  salarioCentavos?: number
  baseDaHoraCentavos?: number
  divisorHoras?: number
}

/**
 * What the lines of a batch share. The function below does not read rubricas or existentes; they
 * are there for the callers that hold this context.
 */
export interface ContextoDoLote {
  competencia: Mes
  quem: { nome: string; uid: string }
  agoraISO: string
  mesFechado: MesFechado
  podeAfastamento: boolean
  rubricas: (empresaId: string) => readonly OpcaoDeLancamento[]
  existentes: readonly LancamentoDaPrevia[]
}

export interface EntradaDaLinha
  extends Pick<
    PedidoDeLancamento,
    'natureza' | 'valorCentavos' | 'quantidadeMinutos' | 'verbaZerada' | 'descricao' | 'referencia' | 'recorrencia'
  > {
  rubrica?: DigitadoNaRubrica & { opcao: OpcaoDeLancamento; empresaId?: string }
}

/** Um lançamento para uma pessoa, venha do formulário, da planilha ou do mês anterior, com a rubrica de lá. */
export function lancamentoDaLinha(
  pessoa: PessoaDoMes,
  entrada: EntradaDaLinha,
  contexto: ContextoDoLote,
  rubricaCongelada?: RubricaDoLancamento,
): Montagem<CorpoDoLancamento> {
  // The order of the keys matters: the spread brings the rubric as typed, and the last key
  // replaces it with the frozen one, or with undefined until the block below calculates it.
  const pedido: PedidoDeLancamento = {
    competencia: contexto.competencia,
    empresaId: pessoa.empresaId,
    funcionarioId: pessoa.id,
    funcionarioNome: pessoa.nome,
    origem: 'avulso',
    ...entrada,
    rubrica: rubricaCongelada,
  }
  const { rubrica } = entrada
  if (rubrica) {
    const { opcao } = rubrica
    // A missing company and an empty one count as the same, so a person and a rubric that both
    // lack one still match.
    if ((rubrica.empresaId ?? '') !== (pessoa.empresaId ?? ''))
      return recusado(
        `A rubrica ${opcao.rotulo} é de outra empresa do grupo — lance esta pessoa com uma rubrica da empresa dela.`,
      )
    const valor = valorDoLancamento(opcao, { ...pessoa, ...rubrica })
    if (valor.erro !== null) return recusado(valor.erro)
    // This has to come before the permission check, which reads the nature: one that arrives
    // through the rubric would otherwise go by unchecked.
    Object.assign(pedido, { natureza: opcao.natureza, valorCentavos: valor.valorCentavos, rubrica: valor.rubrica })
  }
  const semPermissao = recusaDoAfastamento(pedido.natureza, contexto.podeAfastamento)
  if (semPermissao) return recusado(semPermissao)
  return montarLancamento(pedido, contexto.quem, contexto.agoraISO, contexto.mesFechado)
}
