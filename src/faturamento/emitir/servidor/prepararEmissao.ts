/*
 * Turns one issuing request into the invoice as it will go out, or into the one already there,
 * without giving a number or writing to the database. prepararEmissao picks the path by `tipo`,
 * and each path returns `jaEstava` when an earlier invoice already answers the request, so that
 * repeating it does not issue twice. Whatever prevents issuing is thrown as a refusal. The
 * contract and measurement paths take their warnings from the month's list line, while the
 * prevista and the form go through conferidaSozinha.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { mesBr } from '@/data/calendario/textos'
import { faturaCancelada, faturaEmitidaOuPaga } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { recusaDeOutroCliente } from '../../contratos/contratoNoMes'
import { idLivreDaFaturaAutomatica } from '../../contratos/faturamentoRecorrente'
import { duvidaDoQueCobra, respostaDoQueCobra, valorACobrarNoMes } from '../../contratos/mesCobrado'
import { comOClienteDoMes } from '../../contratos/previstaComoOContrato'
import { valorDoMesDoContrato } from '../../contratos/valorDoMes'
import { vencimentoDoContrato } from '../../contratos/vencimentoDoContrato'
import { canceladaDoMes, digitadoParaAMedicao, digitadoParaOMes } from '../../fatura/digitadoParaOMes'
import {
  brutoDaFatura,
  creditoDaFatura,
  notasDeCreditoAtivas,
  recebimentosDaFatura,
} from '../../fatura/dinheiroDaFatura'
import { comAsNotas } from '../../fatura/notaDeCredito'
import { faltaEmitir } from '../../fatura/situacaoDaFatura'
import { faturasVivasDoContratoNoMes } from '../../fechamento/travaFaturamento'
import { coberturaDosPostos } from '../../medir/coberturaDosPostos'
import { corpoCongelado, faturaDaMedicao } from '../../medir/faturaDaMedicao'
import type { Medicao } from '../../medir/tipos'
import { recusaDeOutraEmpresa } from '../../receber/ligarAoContrato'
import { problemasDaRegraDeRetencao } from '../../retencoes/regra'
import { saldoNoDiaPrevisto } from '../../retencoes/retencoesNaBaixa'
import type { Fatura } from '../../tipos'
import { linhasDoContratoNoMes } from '../aFaturar'
import { criarAuditor, type ResultadoDaAuditoria } from '../auditoriaDoFaturamento'
import {
  type AchadoDaSaida,
  avulsaSemEmpresa,
  conferirASaida,
  naoSaiPorque,
  recusas,
  semRepetir,
} from '../conferirASaida'
import { retencoesDaEmissao } from '../retencoesDaEmissao'
import type { ItemAFaturar, PedidoDeEmissao } from '../tipos'
import { corpoDaAvulsa } from './entrada'
import { type DadosDoContrato, exigirAlcance, exigirPostoDoCliente, lerOContrato, type MesaDaEmissao } from './mesa'

/** A fatura como sairá, ainda sem número. */
export interface EmissaoPreparada {
  fatura: Fatura
  auditoria: ResultadoDaAuditoria
  /** A prevista que vira esta fatura. */
  antes?: Fatura
  medicao?: Medicao
  /** A prevista pelo valor cheio, que a medição cancela. */
  substituida?: Fatura
  /** O que não a segura, mas quem a emite tem de ler. */
  saida: readonly AchadoDaSaida[]
  /** O contrato da prevista, como se leu. */
  dados?: DadosDoContrato | null
}

type Preparo = Promise<EmissaoPreparada | { jaEstava: Fatura }>
type Pedido<T> = Extract<PedidoDeEmissao, { tipo: T }>

const POR_MEDICAO = 'Este mês do contrato é faturado pela MEDIÇÃO, não pelo valor cheio — fature a medição.'

/**
 * Without a contract the auditor works on empty lists. `config` comes after the spread so that the
 * table's settings hold.
 */
const auditorDe = (mesa: MesaDaEmissao, dados: DadosDoContrato | null) =>
  criarAuditor({
    ...(dados ?? { contratos: [], encerramentos: [], faturas: [], medicoes: [] }),
    config: mesa.auditoria,
  })

/** A que não passou pela lista do mês, onde os avisos se leem antes de a pedir: os que pesam pedem a razão por escrito. */
function conferidaSozinha(
  mesa: MesaDaEmissao,
  fatura: Fatura,
  dados: DadosDoContrato | null,
): Pick<EmissaoPreparada, 'auditoria' | 'saida'> {
  const auditoria = auditorDe(mesa, dados).daFatura(fatura)
  // Without a contract a missing company is the one thing checked here. flatMap drops an absent
  // phrase, leaving an empty list that naoSai lets through.
  if (!dados) {
    naoSai([avulsaSemEmpresa(fatura)].flatMap(frase => frase || []))
    return { saida: [], auditoria }
  }
  // Once money has come in, the retentions are no longer recalculated, so there is no new account
  // to compare.
  const conta = recebimentosDaFatura(fatura).length ? null : retencoesDeHoje(fatura, dados)
  const saida = conferirASaida(fatura, { ...dados, conta, empresas: mapaPorId(dados.empresas) })
  // Refusals throw first. Of the rest, those marked 'justificada' force triage even when the audit
  // itself found nothing, and join its findings without repeats.
  naoSai(recusas(saida))
  const porJustificar = saida.filter(({ como }) => como === 'justificada')
  if (!porJustificar.length) return { saida, auditoria }
  const achados = semRepetir([...auditoria.achados, ...porJustificar])
  return { saida, auditoria: { ...auditoria, emTriagem: true, achados } }
}

/**
 * An empty list gives `false`, which refuses nothing, so callers need not test for it.
 */
const naoSai = (motivos: readonly string[]) => recusarSe(motivos.length > 0 && naoSaiPorque(motivos))

function liberada(linha: ItemAFaturar | undefined): ItemAFaturar {
  if (!linha) throw recusa('O contrato não tem o que faturar nesta competência.')
  naoSai(linha.motivos)
  return linha
}

async function doContrato(mesa: MesaDaEmissao, pedido: Pedido<'contrato'>): Preparo {
  const { contratoId, competencia, dataVencimento: escolhido } = pedido
  const dados = await lerOContrato(mesa, contratoId, { competencia })
  // One live invoice still to be issued is enough to go on with it. If there are live ones and
  // none is waiting, the month is already billed and the first is returned.
  const vivas = faturasVivasDoContratoNoMes(dados.faturas, contratoId, competencia)
  const antes = vivas.find(faltaEmitir)
  if (vivas[0] && !antes) return { jaEstava: vivas[0] }
  // 'YYYY-MM' texts compare in calendar order: on 2025-03-15, '2025-04' > '2025-03' is refused. A
  // prevista already stored for that month may still be issued early.
  if (!antes && competencia > mesa.hoje.slice(0, 7)) throw recusa(`${mesBr(competencia)} ainda não começou.`)
  const { contrato, linhas } = linhasDoContratoNoMes(dados, dados.contrato, competencia, escolhido)
  // Checked before `liberada`, so that a month billed by measurement gets this reason and not one
  // belonging to the line.
  if (linhas.some(({ origem }) => origem === 'medicao')) throw recusa(POR_MEDICAO)
  const linha = liberada(linhas[0])
  // Includes the ids of cancelled invoices, so that the new one does not take the place of a
  // record that still exists.
  const usados = dados.faturas.map(({ id }) => id)
  // An existing prevista keeps what it holds, with the client of that month. Otherwise the invoice
  // is built from the contract, and what had been typed on a cancelled one of the same month is
  // spread last so that it wins.
  const base: Fatura = (antes && comOClienteDoMes(antes, contrato)) ?? {
    id: idLivreDaFaturaAutomatica(contratoId, competencia, usados),
    status: 'Prevista',
    origem: 'recorrencia',
    contratoId,
    competencia,
    clienteId: contrato.clienteId,
    descricao: linha.descricao,
    ...valorDoMesDoContrato(contrato, competencia),
    ...vencimentoDoContrato(contrato, competencia, dados),
    ...digitadoParaOMes(canceladaDoMes(dados.faturas, contratoId, competencia)),
  }
  // The line has the last word on due date and retentions, so what goes out is what the list
  // showed. `||` also replaces an empty company with the contract's, and a date chosen by hand
  // clears `vencimentoPor`, which would describe the replaced date.
  const fatura = {
    ...base,
    empresaId: base.empresaId || contrato.empresaId,
    dataVencimento: linha.dataVencimento,
    ...(escolhido && { vencimentoPor: undefined }),
    retencoes: linha.retencoes ?? undefined,
  }
  return { fatura, antes, saida: linha.saida ?? [], auditoria: auditorDe(mesa, dados).daLinha(linha) }
}

/** Quem congela é a página: só vale o que fecha com os turnos e os pontos guardados. */
function conferirCongelado({ valores, faturaPronta, ...medicao }: Medicao): void {
  const { liquidoCentavos } = coberturaDosPostos(medicao)
  const ditos = [valores?.liquidoCentavos, faturaPronta?.valorCentavos, faturaPronta?.retencoes?.brutoCentavos]
  // An absent value is skipped, but each one present must equal the recomputed net: with 1,000,000
  // cents from the shifts, a `faturaPronta` of 990,000 is refused.
  if (ditos.some(valor => valor !== undefined && valor !== liquidoCentavos))
    throw recusa('Os valores congelados desta medição não fecham com os turnos dela.')
}

/** O que se combinou abater na prevista continua combinado na fatura que fica no lugar dela. */
function comOCreditoDa(prevista: Fatura, fatura: Fatura): Fatura {
  const notas = notasDeCreditoAtivas(prevista)
  if (!notas.length) return fatura
  // Credit equal to the balance still passes: with 400.00 left to pay, notes of 400.00 are carried
  // over and notes of 500.00 are refused. The notes move whole, so none is cut to fit.
  const creditoCentavos = creditoDaFatura(prevista)
  recusarSe(
    creditoCentavos > saldoNoDiaPrevisto(fatura) &&
      `A prevista do mês tem ${formatarCentavos(creditoCentavos)} em notas de crédito, mais do que esta fatura deixa a pagar: cancele uma delas antes.`,
  )
  return { ...fatura, ...comAsNotas(notas) }
}

async function daMedicao(mesa: MesaDaEmissao, { medicaoId, dataVencimento }: Pedido<'medicao'>): Preparo {
  const medicao = await mesa.t.ler<Medicao>(`${mesa.raiz}/medicoes/${medicaoId}`)
  if (!medicao) throw recusa('A medição não existe mais — recarregue a página.')
  const dados = await lerOContrato(mesa, medicao.contratoId, medicao)
  const { contrato, faturas } = dados
  // A cancelled invoice does not count, so its measurement can be billed again.
  const gerada = faturas.find(uma => uma.id === medicao.faturaGeradaId && !faturaCancelada(uma))
  if (gerada) return { jaEstava: gerada }
  const { linhas } = linhasDoContratoNoMes(dados, contrato, medicao.competencia, dataVencimento)
  // The month may have several lines; only the one of this measurement will do.
  const linha = liberada(linhas.find(uma => uma.medicaoId === medicaoId))
  conferirCongelado(medicao)
  // The full-value prevista gives way to this invoice. With money received or a grouped charge on
  // it, cancelling it would leave those without their invoice, so the user has to undo them first.
  const substituida = faturas.find(({ id }) => id === linha.faturaPrevistaId)
  if (substituida && (substituida.agrupamento || recebimentosDaFatura(substituida).length))
    throw recusa('A prevista do mês já tem recebimento ou está numa cobrança agrupada — desfaça isso antes de faturar.')
  const cancelada = canceladaDoMes(faturas, contrato.id, linha.competencia)
  const digitado = digitadoParaAMedicao(substituida, cancelada)
  // The frozen body is used when corpoCongelado yields one for the typed deductions; otherwise it
  // is worked out again from the measurement.
  const corpo = corpoCongelado(medicao, digitado.deducoesInss) ?? faturaDaMedicao(medicao, dados)
  // What was typed is spread first, so the identity, amount and retentions set below cannot be
  // overridden by it. The amount is the line's gross.
  const medida: Fatura = {
    ...digitado,
    id: novoId(),
    status: 'Prevista',
    origem: 'medicao',
    medicaoId,
    contratoId: contrato.id,
    clienteId: contrato.clienteId,
    empresaId: contrato.empresaId,
    competencia: linha.competencia,
    valorCentavos: linha.brutoCentavos,
    retencoes: linha.retencoes ?? undefined,
    descricao: corpo.descricao,
    observacao: corpo.observacao,
    ...(dataVencimento
      ? { dataVencimento }
      : { dataVencimento: corpo.dataVencimento, vencimentoPor: corpo.vencimentoPor }),
  }
  const fatura = substituida ? comOCreditoDa(substituida, medida) : medida
  return { fatura, medicao, substituida, saida: linha.saida ?? [], auditoria: auditorDe(mesa, dados).daLinha(linha) }
}

/**
 * Keeps a contract month from being charged twice. An invoice marked `adicional` or without a
 * month is exempt. `outras` sets which live invoices count: the form passes all of them, while a
 * prevista leaves itself out and counts only those issued or paid.
 */
export function recusarSegundaDoMes(
  fatura: Fatura,
  { faturas, medicoes, contrato }: DadosDoContrato,
  outras: (uma: Fatura) => boolean,
) {
  if (fatura.adicional || !fatura.competencia) return
  const vivas = faturasVivasDoContratoNoMes(faturas, contrato.id, fatura.competencia).filter(outras)
  if (vivas.length)
    throw recusa(
      `Este contrato já tem fatura em ${mesBr(fatura.competencia)} (${vivas.map(uma => `${uma.numero || 'prevista'}, ${formatarCentavos(brutoDaFatura(uma))}`).join('; ')}). Se esta é uma cobrança a mais, marque "Faturamento adicional"; senão, cancele a outra antes.`,
    )
  // A measurement blocks the full value even when no invoice has come from it yet.
  if (medicoes.some(({ competencia }) => competencia === fatura.competencia)) throw recusa(POR_MEDICAO)
}

/**
 * An invoice tied to a post has its retentions worked out for that post alone; without one,
 * `postoIds` stays undefined.
 */
export const retencoesDeHoje = (fatura: Fatura, dados: DadosDoContrato) =>
  retencoesDaEmissao(
    { ...fatura, brutoCentavos: brutoDaFatura(fatura), postoIds: fatura.postoId ? [fatura.postoId] : undefined },
    dados,
  )

/** O que já recebeu dinheiro fica com as retenções com que o recebeu. */
export function comAsRetencoesDeHoje(fatura: Fatura, dados: DadosDoContrato): Fatura {
  const { contrato } = dados
  const comEmpresa = { ...comOClienteDoMes(fatura, contrato), empresaId: fatura.empresaId || contrato.empresaId }
  // Returns before the rule is examined, so a faulty retention rule does not hold up an invoice
  // already partly received.
  if (recebimentosDaFatura(fatura).length) return comEmpresa
  const { gravadas, bloqueio } = retencoesDeHoje(fatura, dados)
  // Joins the problems of the contract's rule and the block from the calculation into one message.
  // With none the text is '', which refuses nothing.
  recusarSe([...problemasDaRegraDeRetencao(contrato), bloqueio].filter(Boolean).join('; '))
  return { ...comEmpresa, retencoes: gravadas ?? undefined }
}

async function daPrevista(mesa: MesaDaEmissao, { faturaId, dataVencimento }: Pedido<'prevista'>): Preparo {
  const antes = await mesa.t.ler<Fatura>(`${mesa.raiz}/faturas/${faturaId}`)
  if (!antes) throw recusa('A fatura não existe mais — recarregue a lista.')
  const dados = antes.contratoId ? await lerOContrato(mesa, antes.contratoId, antes) : null
  // The prevista may have no company of its own, so the contract is read first to supply it. This
  // also comes before `jaEstava`, so an issued invoice is not handed to someone out of its reach.
  exigirAlcance(mesa.ator, { ...antes, empresaId: antes.empresaId || dados?.contrato.empresaId })
  const falta = faltaEmitir(antes)
  // Already issued counts as success for a repeated request; anything else no longer waiting, such
  // as a cancelled invoice, is refused.
  if (!falta && faturaEmitidaOuPaga(antes)) return { jaEstava: antes }
  if (!falta) throw recusa('Só a fatura prevista (a emitir) pode ser emitida.')
  if (brutoDaFatura(antes) <= 0) throw recusa('Informe o valor da fatura.')
  if (dados) recusarSegundaDoMes(antes, dados, outra => outra.id !== antes.id && faturaEmitidaOuPaga(outra))
  // The new date clears `vencimentoPor`, and `antes` itself stays as read because it is returned
  // beside the new invoice.
  const aEmitir = dataVencimento ? { ...antes, dataVencimento, vencimentoPor: undefined } : antes
  const fatura = dados ? comAsRetencoesDeHoje(aEmitir, dados) : aEmitir
  return { fatura, antes, dados, ...conferidaSozinha(mesa, fatura, dados) }
}

/** A fatura de um formulário, ainda prevista, já com as retenções do contrato. */
export async function conferirDigitada(
  mesa: MesaDaEmissao,
  id: string,
  corpo: unknown,
  { adicional, cobraOMes }: Pick<Fatura, 'adicional' | 'cobraOMes'>,
) {
  const { t, raiz, ator } = mesa
  const { data: campos, error } = corpoDaAvulsa.safeParse(corpo)
  // Only the first problem is shown, in the words of the schema.
  if (!campos) throw recusa(error.issues[0]!.message)
  // Without a month, the due date gives it: '2025-04-10' becomes '2025-04'.
  const competencia = campos.competencia ?? campos.dataVencimento.slice(0, 7)
  const deQuem = { competencia, clienteId: campos.clienteId, adicional }
  const dados = campos.contratoId ? await lerOContrato(mesa, campos.contratoId, deQuem) : null
  // The form fields come first, so id, status and origin are set here whatever was sent. If both
  // flags are on, `adicional` wins and the answer is 'a-mais'.
  const digitada: Fatura = {
    ...campos,
    id,
    status: 'Prevista',
    origem: 'avulsa',
    competencia,
    ...(dados && respostaDoQueCobra(adicional ? 'a-mais' : cobraOMes ? 'o-mes' : '')),
  }
  // Client and company must match the contract before the month is examined. `() => true` makes a
  // waiting prevista count too, so the form cannot open a second invoice beside it.
  if (dados) {
    recusarSe(recusaDeOutroCliente(dados.contrato, deQuem))
    recusarSe(recusaDeOutraEmpresa(campos, dados.contrato))
    recusarSegundaDoMes(digitada, dados, () => true)
    recusarSe(duvidaDoQueCobra(digitada, valorACobrarNoMes(dados.contrato, competencia, dados.medicoes)))
  }
  const fatura = dados ? comAsRetencoesDeHoje(digitada, dados) : digitada
  // Waits until the contract has filled in a missing company, so that reach is judged on the
  // company that will issue.
  exigirAlcance(ator, fatura)
  await exigirPostoDoCliente(mesa, fatura)
  if (!(await t.ler(`${raiz}/clientes/${fatura.clienteId}`))) throw recusa('Escolha o cliente.')
  if (fatura.empresaId && !(await t.ler(`${raiz}/empresas/${fatura.empresaId}`)))
    throw recusa('Escolha a empresa que emite.')
  return { fatura, dados }
}

async function avulsa(mesa: MesaDaEmissao, pedido: Pedido<'avulsa'>): Preparo {
  const { t, raiz, ator } = mesa
  // The id comes from the request's key, so sending the same form again finds the first invoice
  // instead of creating another. Reach is checked before it is returned.
  const id = `av_${pedido.idempotencia}`
  const repetida = await t.ler<Fatura>(`${raiz}/faturas/${id}`)
  if (repetida) {
    exigirAlcance(ator, repetida)
    return { jaEstava: repetida }
  }
  const { fatura, dados } = await conferirDigitada(mesa, id, pedido.corpo, pedido)
  return { fatura, ...conferidaSozinha(mesa, fatura, dados) }
}

/**
 * There is no default case: a new `tipo` without its own branch would let the function end with no
 * value, which its return type does not allow.
 */
export function prepararEmissao(mesa: MesaDaEmissao, pedido: PedidoDeEmissao): Preparo {
  switch (pedido.tipo) {
    case 'contrato':
      return doContrato(mesa, pedido)
    case 'medicao':
      return daMedicao(mesa, pedido)
    case 'prevista':
      return daPrevista(mesa, pedido)
    case 'avulsa':
      return avulsa(mesa, pedido)
  }
}
