/*
 * Generates the demonstration's confirmed terminations by running the same settlement calculation
 * over sample records held in memory. `gerar` picks the people who left, `acertoDeExemplo` gathers
 * their records and computes the statement, and `desligamentoConfirmado` turns the result into
 * documents for the termination, the employee and the expenses. It reads what other parts have
 * already put in the `acervo`, so those named in `depoisDe` must run first. Dates derive from the
 * records and from `hoje`, not from the clock.
 */
import { passaNosFiltros } from '@nuvem/comum/consulta'
import type { DadosCrus } from '@nuvem/comum/valores'
import { dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { vinculoPadrao } from '@/cadastro/vinculo'
import { type Dia, somarDias, somarMeses } from '@/data/calendario/dias'
import { limitesDoPeriodo } from '@/data/calendario/fuso'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Busca } from '@/escalas/batidas/batidasReunidas'
import { pagaODia } from '@/escalas/extras/extra'
import type { Extra, Lotacao } from '@/escalas/tipos'
import { termoDeRescisaoCongelado } from '@/esocial/eventos/termoDeRescisaoCongelado'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import { COLECAO_RESCISOES, contasDaRescisao, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import type { Batida } from '@/ponto/tipos'
import { procurarDiasQueFaltou } from '../lerDiasQueFaltou'
import { DIAS_A_LEMBRAR } from './acertosAPagar'
import { apurarAcerto, entradaDoAcerto } from './apurarAcerto'
import { calcularRescisao } from './calcularRescisao'
import { contasDoLiquido } from './contasDoLiquido'
import { postoDeQuemSai } from './garantiasDeQuemSai'
import { type PontoDaPessoa, periodoPagoNoutroSistema, SEM_PONTO } from './mediaPeloPonto'
import { buscaDasLotacoes, buscasDoAcerto, juntarRegistrosDoAcerto, type RegistrosDoAcerto } from './registrosDoAcerto'

/**
 * Supplies clock punches only for the stretch that was paid in another system; without such a
 * stretch there is nothing to average. Both limits are inclusive. The `diarias` are not cut by
 * period here, only by person and by whether they pay the day.
 */
function pontoDeExemplo(registros: RegistrosDoAcerto, desligamento: Dia, acervo: Acervo): PontoDaPessoa {
  const periodo = periodoPagoNoutroSistema(registros, desligamento)
  const funcionarioId = registros.funcionarios[0]?.id
  if (!periodo) return SEM_PONTO
  const { de, ate } = limitesDoPeriodo(periodo)
  return {
    batidas: acervo<Batida>('pontos').filter(
      batida => batida.funcionarioId === funcionarioId && batida.data >= de && batida.data <= ate,
    ),
    diarias: acervo<Extra>('extras').filter(extra => extra.funcionarioId === funcionarioId && pagaODia(extra)),
  }
}

/**
 * Needs someone with an exit date, which `gerar` guarantees by its filter; the `!` rests on that.
 */
function acertoDeExemplo(func: Funcionario, hoje: Dia, acervo: Acervo) {
  const desligamento = dataDaSaida(func)!
  const competencia = desligamento.slice(0, 7)
  // Answers a database query from memory: the suffix `_do_ponto` is dropped to reach the sample
  // collection, and the query's own filters are then applied, so the selection follows the same
  // conditions.
  const buscar = <T extends { id: string }>({ colecao, filtros }: Busca) =>
    acervo<T>(colecao.replace('_do_ponto', '')).filter(dados =>
      passaNosFiltros(filtros, { id: dados.id, dados: dados as DadosCrus }),
    )
  // The person's assignments are fetched first because the list of the remaining queries is built
  // from them.
  const buscas = buscasDoAcerto(func.id, competencia, buscar<Lotacao>(buscaDasLotacoes(func.id)))
  const registros = juntarRegistrosDoAcerto(buscas.map(busca => ({ ...busca, data: buscar(busca) })))
  const { ponto, convencoes: biblioteca, baseLegal } = contextoDoAcervo(acervo, { competencia, empresaId: null, hoje })
  const diasQueFaltou = procurarDiasQueFaltou(buscar, func.id)
  const leitura = {
    registros,
    ponto,
    diasQueFaltou,
    biblioteca,
    pontoDeAntes: pontoDeExemplo(registros, desligamento, acervo),
  }
  const acerto = apurarAcerto(leitura, { func, desligamento, hoje }, baseLegal)
  const { entrada } = entradaDoAcerto(acerto, { motivo: 'sem-justa-causa', desligamento })
  const postoId = postoDeQuemSai(registros, { func, desligamento })?.id
  return { entrada, termo: calcularRescisao(entrada, baseLegal), postoId }
}

/**
 * One `id` ties everything together: the termination is stored under it, the employee points to it
 * through `rescisaoId`, and the accounts are built from it. It derives from the person's id, so
 * generating again yields the same one.
 */
function desligamentoConfirmado(func: Funcionario, hoje: Dia, acervo: Acervo) {
  const { entrada, termo, postoId } = acertoDeExemplo(func, hoje, acervo)
  const { desligamento: dtDeslig, motivo } = entrada
  const confirmadaEm = `${dtDeslig}T18:00:00.000Z`
  const id = `${func.id}_exemplo`
  const origem = termoDeRescisaoCongelado(termo, entrada, confirmadaEm)!
  const { despesas, contas } = contasDoLiquido({ id, termo, origem, func, postoId })
  // Strictly before today: a deadline that falls today is still pending. When it has passed,
  // payment is dated on the deadline itself.
  const pagaEm = termo.pagarAteISO < hoje ? termo.pagarAteISO : null
  // Marks the accounts before they go into the termination document. The expenses below read the
  // same `pagaEm`, so an account and its expense don't disagree on whether they were paid.
  if (pagaEm) for (const conta of contasDaRescisao({ contas })) Object.assign(conta, { situacao: 'Paga', pagaEm })
  return [
    documento<Rescisao>(COLECAO_RESCISOES, {
      id,
      funcionarioId: func.id,
      situacao: 'confirmada',
      dtDeslig,
      origem,
      termo,
      contas,
      aConcluir: false,
      confirmadaEm,
      confirmadaPor: 'Departamento Pessoal',
      fichaAntes: { status: 'Ativo', desligamentoEm: dtDeslig },
      desligados: { escalas: [], biometria: [] },
    }),
    documento('funcionarios', { id: func.id, rescisaoId: id, motivoDesligamento: motivo }),
    ...despesas.map(({ id, campos }) =>
      documento('despesas', {
        id,
        ...campos,
        previstoPara: campos.dataVencimento,
        status: pagaEm ? 'Pago' : 'Pendente',
        ...(pagaEm && { dataPagamento: pagaEm, valorPagoCentavos: campos.valorCentavos }),
      }),
    ),
  ]
}

/** Quem está em aviso já vem do cadastro. Aqui, as últimas saídas ganham o seu termo, e alguém fica protegido pela CIPA. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/fechamento', 'afastamentos/ausencias', 'afastamentos/decimo'],
  // Keeps only people with the standard employment bond and a salary that is neither missing nor
  // zero, since the statement is computed from it.
  gerar(hoje, acervo) {
    const empregados = acervo<Funcionario>('funcionarios').filter(f => f.vinculo === vinculoPadrao && f.salarioCentavos)
    // Newest exit first, and the order matters: the filter on `comTermo` lets index 0 through
    // whatever its date, so there is at least one statement whenever anyone has left. The others
    // need an exit within the last `DIAS_A_LEMBRAR` days.
    const sairam = empregados
      .filter(func => !estaAtiva(func) && dataDaSaida(func))
      .sort((a, b) => dataDaSaida(b)!.localeCompare(dataDaSaida(a)!))
    // Das mais antigas, já ninguém pergunta se receberam.
    const comTermo = sairam.filter((func, i) => !i || dataDaSaida(func)! > somarDias(hoje, -DIAS_A_LEMBRAR))
    // Takes the last active employee with a post, no exit scheduled and no protection recorded, so
    // existing `estabilidades` aren't replaced. If nobody qualifies, no document is produced.
    const cipeiro = empregados.findLast(
      func => estaAtiva(func) && !func.desligamentoEm && !func.estabilidades && func.postoId,
    )
    const mandato = { tipo: 'cipa', em: somarMeses(hoje, -2), observacao: 'Titular eleito pelos empregados' }
    return [
      ...comTermo.flatMap(func => desligamentoConfirmado(func, hoje, acervo)),
      ...(cipeiro ? [documento('funcionarios', { id: cipeiro.id, estabilidades: [mandato] })] : []),
    ]
  },
}
