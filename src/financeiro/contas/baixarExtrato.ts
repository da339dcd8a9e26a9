/*
 * Gathers what the system recorded for an account and turns it into a statement, either as data
 * for printing or as a downloaded CSV. Bank accounts draw on paid titles, transfers and event
 * titles; cash accounts draw on their own drawer movements. The reading starts early enough to
 * carry the known balance to the period, and has no end date in the queries made here.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Dia, Periodo } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { exportarCsv } from '@/data/csv/csv'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa } from '@/data/lancamentos/despesa'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { titulosDosEventosAgora } from '@/eventos/livros/titulosDosEventosAgora'
import type { Fatura } from '@/faturamento/tipos'
import { estadoDoCaixa } from '../caixa/estadoDoCaixa'
import type { ParametrosDoCaixa } from '../caixa/parametros'
import {
  csvDoExtratoDaConta,
  extratoDoPeriodo,
  type FichaDoTitulo,
  levarOSaldoAte,
  movimentosDaConta,
  movimentosDaGaveta,
} from './extratoDoSistema'
import { type ContaFinanceira, ehCaixa, saldoConhecido } from './tipos'

/** O título pago em parte só tem o dia da última baixa; o antigo, só o da quitação. */
async function baixadosDesde<T extends { id: string }>(colecao: string, campoDaUltima: string, dia: Dia): Promise<T[]> {
  // One query per date field, since a title may have only one of the two. A title matching both
  // comes back twice, and the map by id below keeps one copy.
  const listas = await Promise.all(
    [campoDaUltima, 'dataPagamento'].map(campo => lerUmaVez<T>(colecao, onde(campo, '>=', dia))),
  )
  return [...mapaPorId(listas.flat()).values()]
}

export async function lerExtratoDoSistema(conta: ContaFinanceira, periodo: Periodo, params: ParametrosDoCaixa) {
  const saldo = conta.saldo ? saldoConhecido(conta.saldo) : null
  // Starts at the earlier of the two days, because the movements between the balance and the
  // period are needed to carry it forward. With a balance from 2026-03-10 and a period from
  // 2026-04-01, it reads from 2026-03-10. A balance later than the period leaves periodo.de, and
  // the later movements allow walking it back.
  const desde = saldo && saldo.em < periodo.de ? saldo.em : periodo.de
  // The results are taken by position, so the order here must match the names on the left. Drawer
  // movements have no date limit, because estadoDoCaixa receives the whole history.
  const [despesasLancadas, faturasLancadas, transferencias, daGaveta, dosEventos] = await Promise.all([
    baixadosDesde<Despesa>('despesas', 'ultimoPagamentoEm', desde),
    baixadosDesde<Fatura>('faturas', 'ultimoRecebimentoEm', desde),
    lerUmaVez('transferencias', onde('em', '>=', desde)),
    ehCaixa(conta) && lerUmaVez('caixa_movimentos', onde('contaId', '==', conta.id)),
    ehCaixa(conta) ? null : titulosDosEventosAgora({ de: desde, ate: hoje(), caixa: true }),
  ])
  const despesas = despesasLancadas.concat(dosEventos?.despesas ?? [])
  const faturas = faturasLancadas.concat(dosEventos?.faturas ?? [])
  const registros = { despesas, faturas, transferencias }
  // An empty list is truthy, so a drawer with no movements still takes the cash path; only the
  // false of a bank account goes to the other one.
  const movimentos = daGaveta
    ? movimentosDaGaveta(estadoDoCaixa(conta.id, daGaveta, params))
    : movimentosDaConta(conta.id, registros)
  // The balance is carried with all the movements read, not just those of the period, while
  // extratoDoPeriodo receives the period to select its own.
  return {
    ...periodo,
    contaApelido: conta.apelido,
    extrato: extratoDoPeriodo(movimentos, registros, periodo),
    saldo: saldo && levarOSaldoAte(saldo, movimentos, periodo.ate),
    avisoDosEventos: dosEventos?.aviso,
    fichas: [
      ...despesas.map(
        ({ id, referencia, conciliacao }): FichaDoTitulo => ({
          origem: 'despesa',
          id,
          documento: referencia,
          conciliacao,
        }),
      ),
      ...faturas.map(
        ({ id, numero, conciliacao }): FichaDoTitulo => ({ origem: 'fatura', id, documento: numero, conciliacao }),
      ),
    ],
  }
}

/** Baixa o extrato do sistema e responde o nome do arquivo. */
export async function baixarExtrato(
  conta: ContaFinanceira,
  periodo: Periodo,
  params: ParametrosDoCaixa,
): Promise<string> {
  const { linhas, nomeArquivo } = csvDoExtratoDaConta(await lerExtratoDoSistema(conta, periodo, params))
  exportarCsv(linhas, nomeArquivo)
  return nomeArquivo
}
