/*
 * Lists what is still to be confirmed on the notes that come out on a given day. Each contract is
 * paired with the months that become billable on that day, and each pair is checked for the
 * contract as a whole and then for its postos. Service, municipality and IBS/CBS settings are
 * worked out for each case and handed to oQueEstaAConfirmar, whose answers are gathered into one
 * list.
 */
import type { Banco } from '@nuvem/servidor/banco'
import type { Cliente, Empresa } from '@/cadastro/tipos'
import { type Dia, mesAnterior } from '@/data/calendario/dias'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import type { Posto } from '@/escalas/tipos'
import { faturavelEmDaCompetencia } from '@/faturamento/contratos/calendarioDeFaturamento'
import { contratoNoMes } from '@/faturamento/contratos/contratoNoMes'
import { dadosFiscaisDaEmpresa } from '@/faturamento/fiscal/dadosFiscaisDaEmpresa'
import { municipioDaPrestacao } from '@/faturamento/fiscal/municipioDaPrestacao'
import { regimeDaEmpresa } from '@/faturamento/fiscal/regimeDaEmpresa'
import { servicoFiscalDoContrato } from '@/faturamento/fiscal/servicoFiscalDoContrato'
import type { ServicosFiscais } from '@/faturamento/fiscal/tipos'
import { oQueEstaAConfirmar } from '@/faturamento/notas/oQueEstaAConfirmar'
import { notaLevaIbsCbs } from '@/faturamento/notas/valoresDaNota'
import { postosDaFatura } from '@/faturamento/retencoes/lei/localDaPrestacao'
import { aliquotasIbsCbsDoAno } from '@/faturamento/retencoes/parametrosLegais'
import type { Contrato } from '@/faturamento/tipos'
import { contratoVigenteNaCompetencia } from '@/financeiro/margens/mesDoContrato'

export const faturaNoMes = (contrato: Contrato, mes: string): boolean =>
  contratoNoMes(contrato, mes).status === 'Ativo' && contratoVigenteNaCompetencia(contrato, mes)

/**
 * A month may be billed within itself or in the next one, so both are tried: for 2026-08-10 they
 * are 2026-07 and 2026-08. A contract can therefore give two notes, one or none.
 */
const competenciasDoDia = (contrato: Contrato, dia: Dia) =>
  [mesAnterior(dia.slice(0, 7)), dia.slice(0, 7)].filter(
    mes =>
      faturaNoMes(contrato, mes) &&
      faturavelEmDaCompetencia(mes, contrato.calendarioFaturamento ?? {}).faturavelEm === dia,
  )

interface Cadastros {
  empresa: Empresa
  contratos: readonly Contrato[]
  clientes: ReadonlyMap<string, Cliente>
  config: ServicosFiscais
}

/** O que está a confirmar nas notas que saem neste dia. Em homologação isso é só aviso, e não para nenhuma. */
export async function oQueParaNota(banco: Banco, orgId: string, cadastros: Cadastros, dia: Dia): Promise<string[]> {
  const { empresa, contratos, clientes, config } = cadastros
  const notas = contratos.flatMap(contrato => competenciasDoDia(contrato, dia).map(mes => ({ contrato, mes })))
  // Settled before any database read: with no note today, or outside production, the answer is
  // empty at no further cost.
  if (!notas.length || dadosFiscaisDaEmpresa(empresa).ambiente !== 'producao') return []
  const base = await baseDoAmbiente(banco, orgId)
  const regime = regimeDaEmpresa(empresa)
  // Several notes can wait for the same confirmation; the set keeps it once, in the order it was
  // first found.
  const itens = new Set<string>()
  for (const { contrato, mes } of notas) {
    // The rates follow the year of the month billed, not of the billing day: 2026-12 billed in
    // January uses 2026.
    const daLei = aliquotasIbsCbsDoAno(Number(mes.slice(0, 4)), base)
    const ibscbs = regime && notaLevaIbsCbs(config.ibscbs, daLei, regime) ? config.ibscbs : undefined
    const cliente = clientes.get(contrato.clienteId)
    const doCliente = await banco.buscar<Posto>(`orgs/${orgId}/postos`, {
      filtros: [['clienteId', '==', contrato.clienteId]],
    })
    // The undefined entry checks the contract without a posto, so a contract with no addresses
    // still gets one pass.
    for (const postoId of [undefined, ...(contrato.enderecos ?? []).flatMap(um => um.postoId || [])]) {
      const fatura = { postoId, contratoId: contrato.id, clienteId: contrato.clienteId }
      const lugar = postosDaFatura(fatura, doCliente, contrato)
      const servico = servicoFiscalDoContrato(contrato, config, lugar.posto?.id ?? postoId)
      if (!servico) continue
      const { municipio } = municipioDaPrestacao({ ...lugar, servico, empresa, contrato, cliente, config })
      for (const item of oQueEstaAConfirmar(servico, municipio, ibscbs)) itens.add(item)
    }
  }
  return [...itens]
}
