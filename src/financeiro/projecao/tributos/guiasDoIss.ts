/*
 * Projects one ISS guide per municipality for a month, from that month's invoices.
 * `issPeloMunicipioDoPosto` indexes the registers once and returns a lookup that resolves an
 * invoice to its municipality and rate, remembering answers in a map that lives as long as the
 * lookup. `guiasDoIss` runs such a lookup over the invoices, groups them by IBGE code and sums the
 * tax due and the tax withheld per group. Invoices the lookup can't place share one fallback guide
 * at the company's rate. Warnings go out through the caller's `avisar`, not in the result.
 */
import type { Cliente } from '@/cadastro/tipos'
import { ehMes, type Mes, proximaCompetencia } from '@/data/calendario/dias'
import { diaNoMes } from '@/data/calendario/diasUteis'
import { mesBr } from '@/data/calendario/textos'
import type { DiasDosTributos } from '@/data/calendario/vencimentos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { compararTexto } from '@/data/texto/basico'
import type { Posto } from '@/escalas/tipos'
import type { ServicosFiscais } from '@/faturamento/fiscal/tipos'
import { osQueJaHavia } from '@/faturamento/medir/montarMedicao'
import { vencimentoIssDoMes } from '@/faturamento/notas/vencimentoIssDoMes'
import { comoEramNoMes, issDoLocalDaPrestacao } from '@/faturamento/retencoes/lei/localDaPrestacao'
import type { Contrato, Fatura } from '@/faturamento/tipos'
import { baseDaFatura, itensRetidos } from './retencoesPorCompetencia'
import type { GuiaProjetada, IssPorMunicipio } from './tipos'

/** Sem nenhum a tirar, a própria lista. */
function semOsQueAbriramDepois(postos: readonly Posto[], { postoId, contratoId, competencia }: Fatura) {
  const doContrato = postos.filter(posto => posto.contratoId === contratoId)
  // An invoice that names its post needs no narrowing, and an unreadable month gives nothing to
  // compare with, so both leave the list as it came.
  if (postoId || !ehMes(competencia)) return postos
  const jaHavia = osQueJaHavia(doContrato, competencia)
  // Comparing lengths first hands back the same array when nothing drops out; the cache key in
  // `issPeloMunicipioDoPosto` tests that identity. Posts of other contracts stay in either way.
  return jaHavia.length < doContrato.length
    ? postos.filter(posto => posto.contratoId !== contratoId || jaHavia.includes(posto))
    : postos
}

/** Uma consulta por lugar, e só nos registros dele: são milhares de faturas de poucas centenas de contratos. */
export function issPeloMunicipioDoPosto(cadastros: {
  postos: readonly Posto[]
  contratos: readonly Contrato[]
  clientes: readonly Cliente[]
  config: ServicosFiscais
}): IssPorMunicipio {
  const postos = mapaPorId(cadastros.postos)
  const contratos = mapaPorId(cadastros.contratos)
  const clientes = mapaPorId(cadastros.clientes)
  const postosDe = agruparPor(cadastros.postos, um => um.clienteId)
  const so = <T>(registro: T | undefined) => (registro ? [registro] : [])
  const achados = new Map<string, ReturnType<IssPorMunicipio>>()
  return fatura => {
    const { postoId = '', contratoId = '' } = fatura
    const contrato = contratos.get(contratoId)
    const clienteId = fatura.clienteId || contrato?.clienteId || ''
    // Os postos vão com o contrato que passa a outro cliente, e as faturas de antes não.
    const deQuemSao = [...new Set([clienteId, contrato?.clienteId ?? ''])]
    const deHoje = postoId ? so(postos.get(postoId)) : deQuemSao.flatMap(id => postosDe.get(id) ?? [])
    const doMes = semOsQueAbriramDepois(comoEramNoMes(deHoje, fatura.competencia), fatura)
    // The month enters the key only when `doMes` is not the very array of today's posts. Otherwise
    // that slot reads `false`, and invoices of the same place share one answer across months.
    const chave = [postoId, contratoId, clienteId, doMes !== deHoje && fatura.competencia].join('|')
    // `has` instead of testing the value: null is a valid stored answer, and a truthiness test
    // would repeat the search for it.
    if (!achados.has(chave)) {
      const doLugar = {
        config: cadastros.config,
        contratos: so(contrato),
        clientes: so(clientes.get(clienteId)),
        postos: doMes,
      }
      achados.set(chave, issDoLocalDaPrestacao(fatura, doLugar))
    }
    return achados.get(chave) ?? null
  }
}

/**
 * The empty code marks the unplaced group further down, and the null rate lets the company's own
 * percentage take over.
 */
const SEM_MUNICIPIO = { ibge: '', nome: 'município não identificado', issPct: null }
const SEM_CALENDARIO = {
  data: null,
  aConfirmar: true,
  texto: 'município do posto não identificado — dia de produto, a confirmar',
}
const AVISO_SEM_MUNICIPIO =
  'Há faturas sem o município do posto: o ISS delas foi projetado pelo percentual da empresa, numa guia "município não identificado". Ligue a fatura ao posto.'
const AVISO_SEM_ALIQUOTA =
  'Há faturas sem alíquota de ISS no município nem na ficha da empresa: o ISS delas NÃO foi projetado.'

interface Pedido {
  issPct?: number
  issPorMunicipio?: IssPorMunicipio
  dias: DiasDosTributos
  avisar: (aviso: string, assunto?: string) => void
}

export function guiasDoIss(competencia: Mes, faturas: readonly Fatura[], pedido: Pedido): GuiaProjetada[] {
  const { issPorMunicipio, avisar, dias } = pedido
  const calendario = { bancario: true, feriadosExtras: dias.feriadosExtras }
  const localizadas = faturas.map(fatura => ({ fatura, municipio: issPorMunicipio?.(fatura) ?? SEM_MUNICIPIO }))
  return [...agruparPor(localizadas, ({ municipio }) => municipio.ibge).values()]
    .sort((a, b) => compararTexto(a[0]!.municipio.nome, b[0]!.municipio.nome))
    .map(grupo => {
      const { ibge, nome } = grupo[0]!.municipio
      const prazo = ibge ? vencimentoIssDoMes(ibge, competencia, calendario) : SEM_CALENDARIO
      // Passing the code as subject keeps one deadline warning per municipality when several
      // months are projected, since `projetarTributos` stores warnings by subject.
      if (!ibge) avisar(AVISO_SEM_MUNICIPIO)
      else if (prazo.aConfirmar) avisar(`O dia da guia do ISS de ${nome} está a confirmar: ${prazo.texto}.`, ibge)
      // `devido` may carry fractions of a cent across the group; it is rounded once, at the end.
      let [devido, retido] = [0, 0]
      for (const { fatura, municipio } of grupo) {
        // `??` lets a municipal rate of 0 stand, while null falls to the company's rate. With
        // neither, the invoice adds nothing to the tax due and raises a warning.
        const pct = municipio.issPct ?? pedido.issPct
        if (typeof pct === 'number') devido += (baseDaFatura(fatura) * pct) / 100
        else avisar(AVISO_SEM_ALIQUOTA)
        for (const item of itensRetidos(fatura)) if (item.id === 'iss') retido += item.valorCentavos
      }
      // The cap on withheld tax is per guide, so a surplus in one city doesn't lower what another
      // is owed. R$ 100.000,00 at 5% owes 500_000 cents; with 200_000 withheld, 300_000 remain to
      // pay. Without a municipal date, the configured ISS day in the following month is used.
      return {
        id: `iss-${ibge || '?'}`,
        tipo: 'iss',
        competencia,
        descricao: `ISS de ${mesBr(competencia)} — ${nome}`,
        devidoCentavos: Math.round(devido),
        retidoCentavos: Math.min(Math.round(devido), retido),
        vencimento: prazo.data ?? diaNoMes(proximaCompetencia(competencia), dias.issDia, calendario),
        explicacao: `Devido a ${nome}, município do POSTO (LC 116/2003, art. 3º). Retido pelo tomador, já está quitado. Vencimento: ${prazo.texto}.`,
        ...(ibge && { municipioIbge: ibge }),
        ...(prazo.aConfirmar && { diaAConfirmar: true }),
      }
    })
}
