/*
 * Assembles the payslip list of a period from live collections. `useProprios` reads the closings
 * of the chosen type, fetches the cards of people who moved and builds the system's own items.
 * `useListaDoMes` then adds the imports, matches everything with what was published and names the
 * workplaces. Both return null data until all they depend on has loaded without error, so a
 * partial list is never shown as complete.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Cabecalho, LinhaGuardada } from '@nuvem/comum/linhas'
import { useMemo } from 'react'
import { useDecimosFechados } from '@/afastamentos/decimo/useDecimosFechados'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { seTiverAcesso } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { naData } from '@/data/passado/passado'
import { comAsLinhasLidas } from '../../calculo/registrosDaFolha'
import { COMPLEMENTAR_COM_LINHAS } from '../../diferencas/folhaComplementar'
import type { FolhaComplementar } from '../../diferencas/tipos'
import { FOLHA_COM_LINHAS, type FolhaFechada } from '../../folhaFechada'
import { COLECAO_CONTRACHEQUES, type Contracheque } from '../contracheque'
import { contrachequesCongelados } from '../contrachequesCongelados'
import { COLECAO_IMPORTADOS, type ContrachequeImportado } from '../importacao/tipos'
import { useFichasDeQuemMudou } from '../useFichasDeQuemMudou'
import { contrachequesDasComplementares } from './contrachequesDasComplementares'
import { contrachequesDoDecimo } from './contrachequesDoDecimo'
import { linhaDaCentral, type Periodo } from './entrega'
import { itensImportados, juntarComImportados } from './listaDoMes'
import { TIPOS_DA_CENTRAL } from './tiposDaCentral'
import type { Cadastros } from './useCadastros'

/** Cabeçalhos e linhas chegam em momentos diferentes: uma folha pela metade ainda está carregando. */
function useFolhasDoMes<F extends { id: string; linhas: unknown[] }>(
  { colecao, linhas }: { colecao: string; linhas: string },
  mes: Mes | false,
) {
  // With `mes` false, both readings point at `semColecao` and this filter is only a placeholder.
  const doMes = onde('competencia', '==', mes || '')
  const cabecalhos = useColecaoConferida<F & Cabecalho>(mes ? colecao : semColecao, doMes)
  const guardadas = useColecaoConferida<LinhaGuardada<F['linhas'][number]> & { id: string }>(
    mes ? linhas : semColecao,
    doMes,
  )
  const data = useMemo(() => comAsLinhasLidas(cabecalhos.data, guardadas.data), [cabecalhos.data, guardadas.data])
  // Each header states how many lines it should have. With a total of 7 and only 5 read, the
  // payroll still counts as loading; otherwise people would be missing from the list unnoticed.
  const pelaMetade = data.some(folha => folha.linhas.length !== folha.linhasGuardadas.total)
  const carregando = cabecalhos.carregando || guardadas.carregando || pelaMetade
  return { data, carregando, erro: cabecalhos.erro ?? guardadas.erro }
}

/** Os que saem dos fechamentos do sistema; nulos enquanto falta alguma leitura. */
function useProprios({ tipo, mes, ano }: Periodo, { fichas: daqui, empresas }: Cadastros, ligado: boolean) {
  const { parcela } = TIPOS_DA_CENTRAL[tipo]
  // Hooks must run on every render, so all the sources are called and only the one matching the
  // type receives a month or year.
  const folhas = useFolhasDoMes<FolhaFechada>(FOLHA_COM_LINHAS, ligado && tipo === 'mensal' && mes)
  const outras = useFolhasDoMes<FolhaComplementar>(COMPLEMENTAR_COM_LINHAS, ligado && tipo === 'complementar' && mes)
  const decimos = useDecimosFechados(ligado && parcela ? ano : null)
  const rubricas = useColecaoConferida<RubricaDaEmpresa>('esocial_tabelas', onde('tipo', '==', 'rubrica'))
  const pagas = parcela ? decimos : tipo === 'mensal' ? folhas : outras
  // Given null while the payments load, since it needs their lines to know whose cards are
  // lacking.
  const deFora = useFichasDeQuemMudou({
    pagamento: pagas.carregando ? null : parcela ? { ano, parcela } : { competencia: mes },
    folhas: pagas.data,
    fichas: daqui,
  })
  const leituras = [folhas, outras, decimos, rubricas, deFora]
  // The fetched cards count too: without them, people who moved would appear with no data.
  const lidas = leituras.every(({ carregando, erro: falha }) => !carregando && !falha)
  const proprios = useMemo(() => {
    if (!lidas) return null
    // Cards already loaded and those fetched for people who moved form one list, used by all three
    // builders.
    const fichas = [...daqui, ...deFora.fichas]
    const cadastros = { fichas, empresas, rubricas: rubricas.data }
    if (parcela) return contrachequesDoDecimo({ ...cadastros, ano, parcela, fechamentos: decimos.data })
    if (tipo === 'mensal') return contrachequesCongelados({ ...cadastros, competencia: mes, fechamentos: folhas.data })
    // Complementary payrolls have no reopened state here, so an empty list keeps the same shape as
    // the others.
    return { itens: contrachequesDasComplementares(outras.data, fichas, empresas), reabertos: [] }
  }, [
    lidas,
    tipo,
    mes,
    ano,
    parcela,
    daqui,
    deFora.fichas,
    empresas,
    folhas.data,
    outras.data,
    decimos.data,
    rubricas.data,
  ])
  return { proprios, erro: leituras.find(uma => uma.erro)?.erro }
}

export function useListaDoMes(periodo: Periodo, cadastros: Cadastros, soImportados: boolean) {
  const { tipo, mes, ano } = periodo
  // The 13th may be paid in any month, so its query covers the whole year: 2026 gives '2026-01' to
  // '2026-12'. The other types look at one month.
  const meses = TIPOS_DA_CENTRAL[tipo].parcela
    ? Array.from({ length: 12 }, (_, i) => `${ano}-${String(i + 1).padStart(2, '0')}`)
    : [mes]
  const doPeriodo = [onde('competencia', 'in', meses), onde('tipo', '==', tipo)]
  // With `soImportados`, the system's closings are not queried and the list rests on the imports.
  const { proprios, erro } = useProprios(periodo, cadastros, !soImportados)
  const importados = useColecaoConferida<ContrachequeImportado>(COLECAO_IMPORTADOS, ...doPeriodo)
  const publicados = useColecaoConferida<Contracheque>(COLECAO_CONTRACHEQUES, ...doPeriodo)
  const postos = useColecaoConferida('postos')
  const clientes = useColecaoConferida('clientes')
  const leituras = [importados, publicados, postos, seTiverAcesso(clientes)]
  const lidas = leituras.every(({ carregando, erro: falha }) => !carregando && !falha)

  const lista = useMemo(() => {
    // Both halves are required: publishing status and workplaces can't be worked out from only one
    // of them.
    if (!proprios || !lidas) return null
    const deFora = itensImportados({ ...cadastros, tipo, importados: importados.data, postos: postos.data })
    // Own items go in first; an import with the same id is left out and only counted.
    const { itens, sobrepostos } = juntarComImportados(proprios.itens, deFora)
    const porId = mapaPorId(publicados.data)
    const postoPorId = mapaPorId(postos.data)
    const clientePorId = mapaPorId(clientes.data)
    // A post's client is taken as of the last day of the month, so a later change of client
    // doesn't rewrite older lists.
    const noMes = ultimoDiaDoMes(mes)
    const linhas = itens.map(item =>
      linhaDaCentral(item, porId, postoId => {
        const posto = postoPorId.get(postoId)
        // An unknown post gives undefined for both, and the row falls back to its stored name or
        // to the unnamed-post label.
        return { nome: posto?.nome, cliente: posto && clientePorId.get(naData(posto, noMes).clienteId)?.nome }
      }),
    )
    const listados = new Set(linhas.map(({ id }) => id))
    // Published payslips with no row in the list. With `soImportados`, only imported ones qualify:
    // the system's were not loaded, so they would all seem to have lost their origin.
    const semOrigem = publicados.data.filter(
      ({ id, documento }) => !listados.has(id) && (!soImportados || documento.origem === 'importado'),
    )
    const reabertos: { empresaId: string | null }[] = proprios.reabertos
    // Not every builder returns this field, so it is tested for and defaults to empty.
    const pessoasReabertas = 'pessoasReabertas' in proprios ? proprios.pessoasReabertas : []
    return { linhas, sobrepostos, semOrigem, reabertos, pessoasReabertas }
  }, [
    proprios,
    lidas,
    cadastros,
    tipo,
    mes,
    soImportados,
    importados.data,
    publicados.data,
    postos.data,
    clientes.data,
  ])
  // The first error found is returned, with the closings' error ahead of the others; `lista` stays
  // null meanwhile.
  return { lista, erro: erro ?? leituras.find(uma => uma.erro)?.erro }
}

export type ListaDoMes = NonNullable<ReturnType<typeof useListaDoMes>['lista']>
