/*
 * Gathers the data behind the open report, with its id deciding which readings are switched on.
 * Documents are turned into lines twice, once for the year and once for the chosen period, and the
 * year's lines then feed the consumption figures. All of it leaves as one memoised object, next to
 * a joined loading and error state.
 */
import { useMemo } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import {
  PERIODO_VAZIO,
  useDocumentosNaJanela,
  useJanelaDeDocumentos,
  useMovimentosDoPeriodo,
} from '../dados/leiturasDoAlmox'
import { consumoPorItem, linhasDoRelatorio } from '../dados/linhasDoRelatorio'
import { podeVerValoresDoAlmox } from '../dados/podeVerValoresDoAlmox'
import { posseComPostos } from '../dados/quemTemOQue'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { useLugaresDoAlmox } from '../dados/useLugaresDoAlmox'
import { localCentralDoAlmoxarifado } from '../saldos/locais'
import type { DadosDosRelatorios, IdDoRelatorio, RecorteDoRelatorio } from './modelo'

/**
 * 'posicao' and 'na-rua' are absent because they draw on movements and possessions instead, each
 * through its own reading below.
 */
const COM_DOCUMENTOS: readonly IdDoRelatorio[] = ['reposicao', 'consumo', 'abc', 'por-usuario', 'validades']
const NOTA_DA_POSSE = 'Conta tudo o que já se entregou e devolveu, e não só o do último ano.'

/** Só lê o que o relatório aberto usa. */
export function useDadosDosRelatorios(
  id: IdDoRelatorio,
  { periodo, data }: Pick<RecorteDoRelatorio, 'periodo' | 'data'>,
  cadastro: CadastroDoAlmox,
): { dados: DadosDosRelatorios; carregando: boolean; erro: string | null } {
  const { ator } = useAuth()
  const veValores = podeVerValoresDoAlmox(ator)
  const dia = hoje()
  const lugares = useLugaresDoAlmox()
  const usaDocumentos = COM_DOCUMENTOS.includes(id)
  const ano = useJanelaDeDocumentos(usaDocumentos)
  // Hooks cannot be skipped between renders, so a report without documents passes PERIODO_VAZIO
  // instead of leaving out the call.
  const doPeriodo = useDocumentosNaJanela(usaDocumentos ? periodo : PERIODO_VAZIO, ano)
  // A past position needs what moved since then: with data on the 10th and today the 15th, the
  // range runs from the 10th to the 15th. Today, a later day or no day at all falls back to
  // PERIODO_VAZIO.
  const movimentos = useMovimentosDoPeriodo(
    id === 'posicao' && data && data < dia ? { de: data, ate: dia } : PERIODO_VAZIO,
  )
  const posses = useCollection(id === 'na-rua' ? 'almox_posses' : semColecao)
  const { itens, itensPorId, saldos, locaisCadastrados } = cadastro

  // Three memos below depend on this object, and a fresh literal on each render would make all of
  // them recompute.
  const para = useMemo(() => ({ itensPorId, saldos, lugares }), [itensPorId, saldos, lugares])
  const linhasDoAno = useMemo(() => linhasDoRelatorio(ano.data, para), [ano.data, para])
  const linhasDoPeriodo = useMemo(() => linhasDoRelatorio(doPeriodo.data, para), [doPeriodo.data, para])
  const consumo = useMemo(() => consumoPorItem(linhasDoAno, dia), [linhasDoAno, dia])
  const posse = useMemo(() => posseComPostos(posses.data, dia, para), [posses.data, dia, para])
  const locais = useMemo(() => [localCentralDoAlmoxarifado, ...locaisCadastrados], [locaisCadastrados])

  const dados = useMemo(
    (): DadosDosRelatorios => ({
      hoje: dia,
      itens,
      itensPorId,
      saldos,
      locais,
      movimentosDepois: movimentos.data,
      documentosDoPeriodo: doPeriodo.data,
      linhasDoPeriodo,
      linhasDoAno,
      posse,
      notaDaPosse: NOTA_DA_POSSE,
      consumo,
      veValores,
    }),
    [
      dia,
      itens,
      itensPorId,
      saldos,
      locais,
      movimentos.data,
      doPeriodo.data,
      linhasDoPeriodo,
      linhasDoAno,
      posse,
      consumo,
      veValores,
    ],
  )
  // The catalogue's loading flag is added to that of the five readings. Meanwhile dados is still
  // returned, built from whatever has arrived.
  const estado = estadoDasLeituras(ano, doPeriodo, movimentos, posses, lugares)
  return { dados, erro: estado.erro, carregando: estado.carregando || cadastro.carregando }
}
