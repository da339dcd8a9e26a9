/*
 * Joins recent notes, notes of older open invoices, invoices, companies and contracts, keeps what
 * belongs to the selected company and derives the alerts from the result. One reading of the clock
 * sets today and the start of the watched period, and that start drives the queries. The invoice
 * window has to be read before the older notes, since their query is built from its ids.
 */
import { onde } from '@nuvem/cliente/banco'
import { MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import { useMemo } from 'react'
import { type Dia, somarMeses } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import { useAgora } from '@/data/calendario/useAgora'
import { empresaDaFatura, faturaEmAberto } from '@/data/empresa/faturas'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useEmpresa } from '@/sessao/empresa'
import { useFaturasDaJanela } from '../fatura/useFaturasDaJanela'
import type { Fatura, NotaFiscalServico as Nota } from '../tipos'
import { alertasDasNotas } from './alertasDasNotas'
import { useNotasRecentes } from './useNotasRecentes'

const MESES_VIGIADOS = 3

/** As notas das faturas mais antigas que ainda se cobram: um crédito de hoje também as deixa diferentes. */
function useNotasDasAntigas(faturas: readonly Fatura[], desde: Dia) {
  // Sorting keeps the query the same when the same invoices arrive in another order. The cut
  // respects the limit of values in an `in` filter; ids past it are left out, by id order and not
  // by age.
  const ids = faturas
    .flatMap(fatura => (faturaEmAberto(fatura) && diaNoFuso(fatura.dataEmissao) < desde ? fatura.id : []))
    .sort()
    .slice(0, MAXIMO_DE_VALORES)
  // The hook is called even with no ids, because React needs the same hooks in each render;
  // semColecao takes the collection's place then.
  return useCollection<Nota>(ids.length ? 'notas_fiscais' : semColecao, onde('faturaId', 'in', ids))
}

/** Uma nota nunca nasce antes da fatura: as criadas no período bastam para saber que fatura dele está sem nota. */
export function useAlertasDasNotas() {
  const [agoraIso, { pertenceEmpresa }] = [new Date(useAgora(60_000)).toISOString(), useEmpresa()]
  const hoje = diaNoFuso(agoraIso)
  const desde = somarMeses(hoje, -MESES_VIGIADOS)
  const recentes = useNotasRecentes(desde)
  const empresas = useCollection('empresas')
  const contratos = useCollection('contratos')
  // The window takes a month: with today at 2026-12-10, `desde` is 2026-09-10 and this passes
  // 2026-09.
  const janela = useFaturasDaJanela(desde.slice(0, 7))
  const antigas = useNotasDasAntigas(janela.faturas, desde)
  const { carregando, erro } = estadoDasLeituras(recentes, antigas, empresas, contratos, janela)
  return useMemo(() => {
    const porId = mapaPorId(contratos.data)
    // An invoice without its own company gets one through its contract. This has to come before
    // the filter, which decides by empresaId.
    const faturas = janela.faturas
      .map(fatura => (fatura.empresaId ? fatura : { ...fatura, empresaId: empresaDaFatura(fatura, porId) }))
      .filter(({ empresaId }) => pertenceEmpresa(empresaId))
    // A note can come in both readings; keying by id leaves it once. ISO dates compare correctly
    // as text, so the sort puts the newest first.
    const notas = [...mapaPorId([...antigas.data, ...recentes.data]).values()]
      .filter(({ empresaId }) => pertenceEmpresa(empresaId))
      .sort((a, b) => b.criadaEm.localeCompare(a.criadaEm))
    const fatos = {
      notas,
      empresas: empresas.data.filter(({ id }) => pertenceEmpresa(id)),
      faturas,
      desde,
      agoraIso,
      hoje,
    }
    // A partial reading could make an invoice look as if it had no note, so alerts wait for all
    // readings and stay empty on error. Notes and invoices are returned even then.
    return { alertas: carregando || erro ? [] : alertasDasNotas(fatos), notas, faturas, desde, carregando, erro }
  }, [
    recentes.data,
    antigas.data,
    empresas.data,
    contratos.data,
    janela.faturas,
    pertenceEmpresa,
    carregando,
    erro,
    desde,
    agoraIso,
    hoje,
  ])
}
