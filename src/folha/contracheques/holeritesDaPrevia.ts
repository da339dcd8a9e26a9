/*
 * Turns the lines of the month's preview into payslips, whether the person's month is open or
 * closed. congelada decides the way: a paid line takes payment dates and codes from its closing,
 * an open one relies on today's calculation. contrachequesDaPrevia holds the month and the
 * rubricas for two functions, one that makes a single payslip and one that gathers the items to
 * publish, where the paid ones are rebuilt through contrachequesCongelados. The remaining
 * functions tell the reader how final the amounts are.
 */
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import type { Mes } from '@/data/calendario/dias'
import { duracaoEmHoras } from '@/data/calendario/textos'
import { type EstadoDaLeitura, TUDO_LIDO } from '@/data/leituras/estado'
import { formatarHorasDecimais } from '../adicionais/valorDaHora'
import type { ContextoDaFolha } from '../calculo/contexto'
import type { PessoaDaPrevia } from '../calculo/pessoaDaPrevia'
import type { ResultadoDaFolha } from '../calculo/tipos'
import { type ParteDoPagamento, pagamentoNoContracheque, partesDaLinha } from '../fechamento/partesDoPagamento'
import { folhaFechadaVigente } from '../folhaFechada'
import type { LinhaDaPrevia } from '../previa/lista/linhasDaPrevia'
import { leitorDosCodigos } from './codigosDasVerbas'
import { contrachequeDoMes, type ExplicacoesDoMes, empresaDoContracheque } from './contrachequeDoMes'
import { contrachequesCongelados } from './contrachequesCongelados'
import type { DocumentoDePagamento } from './documento'
import type { ItemAPublicar } from './publicarContracheques'

export interface DadosDoHolerite extends ExplicacoesDoMes {
  func: Funcionario
  r: ResultadoDaFolha
  competencia: Mes
  empresa: Empresa | null
  postoNome: string
  congelado: boolean
  /** O que se pagou em cada dia; vazio, enquanto não se sabe. */
  partesDoPagamento: readonly ParteDoPagamento[]
}

type ContaDeHoje = Pick<PessoaDaPrevia, 'r' | 'noturno' | 'extra'>
/**
 * r is the result the list shows, paid or not; agora is today's calculation, which may be null or
 * differ from r once the month is closed.
 */
type Linha = Pick<LinhaDaPrevia, 'func' | 'r' | 'empresaId' | 'postoNome' | 'congelada'> & { agora: ContaDeHoje | null }
type MesDaPrevia = Pick<ContextoDaFolha, 'competencia' | 'empresas' | 'fechadasDoMes'>

/** As explicações são da conta de hoje: só acompanham o valor pago se ele ainda é o mesmo. */
function explicacoes(r: ResultadoDaFolha, hoje: ContaDeHoje | null): ExplicacoesDoMes {
  // Paid 12000 and 12000 today brings the explanation along; 12500 today leaves it null, since it
  // would explain another amount. Zero also gives null: there is nothing to explain.
  const noturno = r.adicionalNoturno && r.adicionalNoturno === hoje?.r.adicionalNoturno ? hoje.noturno : null
  const extra = r.horaExtra && r.horaExtra === hoje?.r.horaExtra ? hoje.extra : null
  const comuns = extra?.minutosComuns ?? 0
  const domFer = extra?.minutosDomingoFeriado ?? 0
  // Zero minutes become empty text, not zero hours. With 90 common and 30 Sunday or holiday
  // minutes, horasExtras is made from 120 and the other two from 90 and 30.
  const horas = (minutos: number) => (minutos ? duracaoEmHoras(minutos) : '')
  return {
    explicacaoNoturno: noturno?.explicacao,
    explicacaoExtra: extra?.explicacao,
    horasNoturnas: noturno ? `${formatarHorasDecimais(noturno.horasDePagamento)}h` : '',
    horasExtras: horas(comuns + domFer),
    horasExtrasComuns: horas(comuns),
    horasExtrasDomFer: horas(domFer),
  }
}

/** O papel diz o que a lista diz: a linha paga, se o mês da pessoa está fechado; se não, a conta de hoje. */
export const dadosDoHolerite = (
  { competencia, empresas, fechadasDoMes }: MesDaPrevia,
  { func, r, postoNome, empresaId, congelada, agora }: Linha,
): DadosDoHolerite => ({
  func,
  r,
  competencia,
  postoNome,
  congelado: congelada,
  partesDoPagamento: partesDaLinha(r, congelada ? folhaFechadaVigente(fechadasDoMes, competencia, empresaId) : null),
  ...explicacoes(r, agora),
  empresa: empresas.find(({ id }) => id === empresaId) ?? null,
})

export function contrachequesDaPrevia(mes: MesDaPrevia, rubricas: readonly RubricaDaEmpresa[]) {
  const { competencia, empresas, fechadasDoMes: fechamentos } = mes
  const codigosDe = leitorDosCodigos(rubricas, competencia)

  function contrachequeDaPessoa(linha: Linha): DocumentoDePagamento {
    // The fields taken out here are handed over in another form or used only in this function;
    // conta carries the rest, r, competencia and the explanations, unchanged.
    const { func, empresa, postoNome, congelado, partesDoPagamento, ...conta } = dadosDoHolerite(mes, linha)
    const fechamento = congelado ? folhaFechadaVigente(fechamentos, competencia, linha.empresaId) : null
    const documento = contrachequeDoMes({
      ...conta,
      ficha: func,
      posto: postoNome,
      empresa: empresaDoContracheque(empresa),
      ...pagamentoNoContracheque(partesDoPagamento),
      codigos: codigosDe(linha.empresaId, fechamento?.fechadaEm),
    })
    return { ...documento, origem: congelado ? 'congelado' : 'ao_vivo' }
  }

  /**
   * Quem está em aberto, mesmo reaberto sozinho num mês fechado, vai junto só para ser contado. `deFora` são os pagos que já não
   * estão na lista de quem publica.
   */
  function itensAPublicar(linhas: readonly Linha[], deFora: readonly Funcionario[] = []): ItemAPublicar[] {
    // This list also sets who can be published: contrachequesCongelados goes through the month's
    // paid lines, and those whose person is not here come back with a null ficha and fall to the
    // filter below.
    const fichas = [...linhas.filter(({ congelada }) => congelada).map(({ func }) => func), ...deFora]
    const { itens } = contrachequesCongelados({ fechamentos, competencia, fichas, empresas, rubricas })
    // Paid documents come from the closings, while open lines go through contrachequeDaPessoa and
    // leave marked as ao_vivo.
    return [
      ...itens
        .filter(({ ficha }) => ficha)
        .map(({ funcionarioId, empresaId, contracheque }) => ({ funcionarioId, empresaId, documento: contracheque })),
      ...linhas
        .filter(({ congelada }) => !congelada)
        .map(linha => ({
          funcionarioId: linha.func.id,
          empresaId: linha.empresaId,
          documento: contrachequeDaPessoa(linha),
        })),
    ]
  }

  return { contrachequeDaPessoa, itensAPublicar }
}

export const AINDA_E_PREVIA =
  'O mês ainda não foi fechado: estes valores são uma prévia e podem mudar até o fechamento.'

/** O que já se pagou não muda, nem espera, enquanto a conta do mês se refaz. */
export const contaDeQueDepende = (previa: EstadoDaLeitura, todosCongelados: boolean): EstadoDaLeitura =>
  todosCongelados ? TUDO_LIDO : previa

export function situacaoDosValores(congelados: number, total: number): string {
  // Also the answer when total is 0. With 10 people, 0 closed gives this text, 3 the partial one
  // and 10 the closed one.
  if (!congelados) return AINDA_E_PREVIA
  return congelados < total
    ? 'Parte das pessoas ainda não tem o mês fechado: os valores delas são uma prévia.'
    : 'Valores do mês FECHADO — o que foi pago.'
}
