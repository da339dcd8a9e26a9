/*
 * Creates one month's recurring invoices, one transaction per contract. The base and the billing
 * context are read once, before the loop; the contract and its locks are read inside each
 * transaction. A planned invoice goes through the exit checks, which may send it back to
 * 'Prevista' for triage, and only one still 'Emitida' gets today's due date and a number. A closed
 * month ends the run at once, while a contract that throws is set aside until the others have had
 * their turn.
 */
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Mes } from '@/data/calendario/dias'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { criarComData } from '@/data/servidor/mesa'
import type { Ator } from '@/sessao/permissoes/ator'
import { type AchadoDaSaida, conferirASaida, ditas, mostradas, recusas } from '../../emitir/conferirASaida'
import { normalizarAuditoria } from '../../emitir/configDaAuditoria'
import { contratosCobradosAqui } from '../../emitir/inicioDoFaturamento'
import { lerContextoDoFaturamento } from '../../emitir/servidor/contextoDoFaturamento'
import { podeMexerNoFaturamento } from '../../fechamento/travaFaturamento'
import { comOVencimentoDeHoje } from '../../servidor/comOVencimentoDeHoje'
import { numerarFatura } from '../../servidor/numerarFatura'
import type { Contrato, Fatura } from '../../tipos'
import { alcancaOContrato } from '../alcancaOContrato'
import { contratoNoMes } from '../contratoNoMes'
import { planejarFaturamentoRecorrente } from '../faturamentoRecorrente'
import { notaAReter } from '../retencoesDaPrevista'
import { lerContratoNaMesa } from './contratoNaMesa'
import { lerOQueANotaRetem } from './oQueANotaRetem'

/**
 * Na que sai sozinha ninguém lê nada antes: o que não a deixaria sair à mão, ou se mostraria a quem a emite, fá-la esperar por alguém,
 * que lê porquê.
 */
function comOQueSeAchou(fatura: Fatura, achados: readonly AchadoDaSaida[]): Fatura {
  const { auditoria, status } = fatura
  // Only an issued invoice or one already in triage is touched; any other keeps its audit as
  // planned.
  if (status !== 'Emitida' && !auditoria?.emTriagem) return fatura
  // Earlier findings come first and repeats drop out: ['a', 'b'] with ['b', 'c'] gives ['a', 'b',
  // 'c'].
  const comEstes = (novos: readonly string[]) => [...new Set([...(auditoria?.achados ?? []), ...novos])]
  const porQueEspera = [...recusas(achados), ...mostradas(achados)]
  if (porQueEspera.length)
    return {
      ...fatura,
      status: 'Prevista',
      auditoria: { emTriagem: true, alertaAutomatico: false, achados: comEstes(porQueEspera) },
    }
  const porLer = ditas(achados)
  // An issued invoice with milder findings still goes out, flagged by an alert. One already in
  // triage with nothing new to wait for comes back unchanged.
  return status === 'Emitida' && porLer.length
    ? { ...fatura, auditoria: { emTriagem: false, alertaAutomatico: true, achados: comEstes(porLer) } }
    : fatura
}

/** Cria a fatura automática do mês de cada contrato; com `ator`, só dos que ele alcança. Repetir não cria outra. */
export async function faturarContratos(banco: Banco, ambiente: string, competencia: Mes, ator?: Ator) {
  const raiz = `orgs/${ambiente}`
  const base = await baseDoAmbiente(banco, ambiente)
  const contexto = await lerContextoDoFaturamento(banco, ambiente)

  async function faturar(t: Transacao, contratoId: string): Promise<'criada' | 'pulado' | { mesFechado: string }> {
    const mesa = await lerContratoNaMesa(t, raiz, contratoId, [competencia])
    if (!mesa) return 'pulado'
    const { contrato, travas, ...lidos } = mesa
    if (!contratosCobradosAqui([contrato], competencia, travas.cfgFat).length) return 'pulado'
    const auditoria = normalizarAuditoria(travas.cfgFat?.auditoria)
    const historico = { auditoria, historico: lidos.faturas, medicoesDoHistorico: lidos.medicoes }
    const { reter, empresas } = await lerOQueANotaRetem(t, raiz, mesa, contexto)
    // Only one contract goes in, so only the first planned invoice is taken; an empty list leaves
    // `planejada` undefined and the contract is skipped.
    const [planejada] = planejarFaturamentoRecorrente(
      { ...lidos, ...historico, contratos: [contrato], competencia, reter },
      base,
    ).criar
    if (!planejada) return 'pulado'
    const achados = conferirASaida(planejada, {
      ...lidos,
      contrato: contratoNoMes(contrato, competencia),
      cliente: lidos.clientes.find(({ id }) => id === planejada.clienteId),
      conta: reter(notaAReter(planejada)),
      empresas,
      cfgFat: travas.cfgFat,
    })
    const fatura = comOQueSeAchou(planejada, achados)
    // Asked only once there is an invoice to create, so a contract with nothing to bill is skipped
    // and does not end the run.
    const { motivo } = podeMexerNoFaturamento({ ...travas, acao: 'criar', competencia })
    if (motivo) return { mesFechado: motivo }
    // A number is taken only here, after the checks and the lock, so a held invoice uses none.
    // Otherwise this is false and `fatura` is written as it stands.
    const emitida = fatura.status === 'Emitida' && {
      ...comOVencimentoDeHoje(fatura, lidos.hoje, lidos),
      ...(await numerarFatura(t, raiz, fatura.empresaId)),
    }
    criarComData({ t, raiz, ator }, 'faturas', emitida || fatura)
    return 'criada'
  }

  const contratos = await banco.buscar<Contrato>(`${raiz}/contratos`)
  const falhas: unknown[] = []
  let criadas = 0
  for (const { id } of contratos.filter(contrato => !ator || alcancaOContrato(ator, contrato, competencia))) {
    // Um contrato com defeito não deixa os outros sem fatura.
    const desfecho = await banco.transacao(t => faturar(t, id)).catch(erro => void falhas.push(erro))
    // Only a closed month yields an object; a caught failure yields undefined. Invoices from
    // earlier transactions stay.
    if (typeof desfecho === 'object') return { criadas, mesFechado: desfecho.mesFechado }
    if (desfecho === 'criada') criadas++
  }
  // Only the first failure is thrown, after the whole loop, so the invoices already created
  // remain.
  if (falhas.length) throw falhas[0]
  return { criadas, mesFechado: null }
}
