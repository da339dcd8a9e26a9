/*
 * Gathers everything the reports need and hands it over as one prepared base, or null while
 * something is loading or has failed. The reads form a chain: the `apuracoes` headers decide how
 * far back orders are read, and the orders decide which frozen lines are downloaded.
 * `juntarLeituras` then merges the loading and error states, and `prepararBase` runs once all of
 * them have arrived.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { ENVIOS, type EnvioDaApi, estadoDoEnvio } from '../../acompanhar/api/podeEnviarPelaApi'
import { competenciaAtras, ultimaApuracaoPorEmpresa } from '../../contaCorrente/cadeia'
import { APURACOES, type ApuracaoBeneficio } from '../../contaCorrente/tipos'
import { useRetratos } from '../../contaCorrente/useApuracoes'
import type { LinhasDoPedido, PedidoBeneficio } from '../../pedidos/tipos'
import { pedidosGuardados, usePedidos } from '../../pedidos/usePedidos'
import { prepararBase } from '../base'
import { contaComoComprado, noRecorte, type Recorte } from '../fatos'
import { useCadastros } from './useCadastros'

/**
 * The version is part of the key, so an order whose lines are rewritten, say from `p1@1` to
 * `p1@2`, is downloaded again.
 */
const versaoDe = ({ id, linhasVersao }: PedidoBeneficio) => `${id}@${linhasVersao}`

/** Cada versão se baixa uma vez só. A que falha fica fora do mapa, e o relatório o diz. */
function useLinhasDosPedidos(pedidos: readonly PedidoBeneficio[]) {
  // Held in state so that the map survives renders; `ler` fills it in place, which triggers no
  // render by itself.
  const [lidas] = useState(() => new Map<string, LinhasDoPedido>())
  async function ler(pedido: PedidoBeneficio) {
    const linhas = lidas.get(versaoDe(pedido)) ?? (await pedidosGuardados.linhas(pedido).catch(() => null))
    if (linhas) lidas.set(versaoDe(pedido), linhas)
    // Returns a list with one pair or none, so that `flat()` drops the failed orders and leaves
    // the pairs the Map needs. One failure therefore doesn't reject the whole `Promise.all`.
    return linhas ? [[pedido.id, linhas] as const] : []
  }
  // The joined versions are the key of the read: it changes when an order enters, leaves or gets a
  // new version.
  const { atual } = useLeitura(
    pedidos.map(versaoDe).join(),
    async () => new Map((await Promise.all(pedidos.map(ler))).flat()),
  )
  return { data: atual?.valor, carregando: !atual, erro: atual?.erro ?? null }
}

export function useBaseDosRelatorios(recorte: Recorte) {
  const dia = hoje()
  // Os saldos são os de hoje, por mais antigo que seja o período.
  const referencia = [dia.slice(0, 7), competenciaAtras(recorte.de, -13)].sort()[0]!
  // `referencia` is the earlier of this month and the month 13 after `de`; YYYY-MM strings sort by
  // date. With today in 2026-06, a `de` of 2026-04 gives 2026-06, while a `de` of 2024-01 gives
  // 2025-02.
  const apuracoes = useCollection<ApuracaoBeneficio>(APURACOES, onde('competencia', '>=', competenciaAtras(referencia)))
  const cabecalhos = apuracoes.data
  // Cada pedido traz os valores de todas as pessoas: só os do período e os que ainda mexem no saldo.
  const depoisDasUltimas = ultimaApuracaoPorEmpresa(cabecalhos).map(({ competencia }) =>
    proximaCompetencia(competencia),
  )
  // With `de` at 2026-04 and one company last settled in 2026-01, orders are needed from 2026-02
  // on, since those after the settlement still count towards its balance.
  const desde = [recorte.de, ...depoisDasUltimas].sort()[0]!
  // The lower bound isn't known until the headers arrive, so null is passed instead of a filter
  // built from a partial list.
  const pedidos = usePedidos(apuracoes.carregando ? null : [['competencia', '>=', desde]])
  // Lines are fetched just for orders inside the slice that count as bought. The older ones read
  // for the balances still reach the base, without lines.
  const linhas = useLinhasDosPedidos(
    pedidos.data.filter(pedido => noRecorte(pedido, recorte) && contaComoComprado(pedido, recorte.incluirNaoPagos)),
  )
  // A header can be both in the period and the latest of its company. The Set compares by
  // identity, so it merges the two when both lists hold the same object.
  const emUso = useMemo(
    () => [...new Set([...cabecalhos.filter(c => noRecorte(c, recorte)), ...ultimaApuracaoPorEmpresa(cabecalhos)])],
    [cabecalhos, recorte],
  )
  const retratos = useRetratos(emUso)
  const funcionarios = useCollection('funcionarios')
  const escalas = useCollection('escalas')
  const envios = useCollection<EnvioDaApi>(ENVIOS)
  const { config, carregando: lendo, erro: erroDosParametros } = useParametrosDP()
  const { cadastros, leituras } = useCadastros()
  // This hook reports its error as text; wrapping it gives the shape shared by the other reads.
  const parametros = { carregando: lendo, erro: erroDosParametros ? new Error(erroDosParametros) : null }
  const { carregando, erro } = juntarLeituras(
    pedidos,
    linhas,
    apuracoes,
    retratos,
    funcionarios,
    escalas,
    envios,
    parametros,
    ...leituras,
  )
  // `carregando` comes first because the `data` of an unfinished read may be partial. The state of
  // each `envio` is worked out against the clock at the moment the base is assembled.
  const base = useMemo(
    () =>
      carregando || !linhas.data
        ? null
        : prepararBase({
            ...cadastros,
            config,
            cabecalhos,
            hoje: dia,
            pedidos: pedidos.data,
            linhas: linhas.data,
            apuracoes: [...retratos.retratos.values()],
            funcionarios: funcionarios.data,
            escalas: escalas.data,
            envios: new Map(
              envios.data.map(envio => [envio.id, { ...envio, estado: estadoDoEnvio(envio, Date.now()) }]),
            ),
          }),
    [
      carregando,
      cadastros,
      config,
      cabecalhos,
      dia,
      pedidos.data,
      linhas.data,
      retratos.retratos,
      funcionarios.data,
      escalas.data,
      envios.data,
    ],
  )
  // Any failed read withholds the base, so the page shows the error instead of figures with a
  // source missing.
  return { base: erro ? null : base, erro }
}
