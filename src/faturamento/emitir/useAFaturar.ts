/*
 * Collects what the list of sources still to invoice depends on and computes that list in one
 * memo. The readings, the billing context and the controls go into calcularAFaturar, and its
 * result is then split by each company's start of billing. Loading and error are joined over all
 * the sources, because a partial set would produce wrong lines. The caller gets the lists, the
 * split result and a function to redo lines with other due dates.
 */
import { onde } from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { useAmbiente, useCollection } from '@/data/leituras/ganchos'
import { useLeitura } from '@/data/leituras/useLeitura'
import { useAuth } from '@/sessao/contexto'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { useContratosComOsDeAntes } from '../contratos/useContratosComOsDeAntes'
import { mesDaJanela } from '../fatura/janelaDasFaturas'
import { useFaturasDaJanela } from '../fatura/useFaturasDaJanela'
import { useControlesDoFaturamento } from '../fechamento/useControlesDoFaturamento'
import { calcularAFaturar, comOutrosVencimentos, deslocarCompetencia, MESES_DA_JANELA } from './aFaturar'
import { inicioDoFaturamentoPorEmpresa, separarAntesDoInicio } from './inicioDoFaturamento'
import type { ItemAFaturar } from './tipos'
import { useContextoDoFaturamento } from './useContextoDoFaturamento'

const lerEventos = noServidor<typeof import('@/eventos/faturas/servidor/eventosAFaturar.funcao')>('eventosAFaturar')

/**
 * Spread last over the input of the calculation, so it replaces the contracts, invoices and events
 * already read while something loads or has failed.
 */
const NADA = { contratos: [], faturas: [], eventos: undefined }

/** Sem a empresa, de todas. Enquanto algo carrega não há linhas: um mês faturado pareceria pendente. */
export function useAFaturar(hoje: Dia, empresaId?: string | null) {
  const controles = useControlesDoFaturamento({ lotes: true })
  const { contexto, carregando: semContexto, erro: erroDoContexto } = useContextoDoFaturamento()
  const { faturas, carregando: semFaturas, erro: erroDasFaturas } = useFaturasDaJanela(mesDaJanela(hoje))
  const leituras = [
    useContratosComOsDeAntes(),
    useCollection('contratos_encerramentos'),
    useCollection('medicoes', onde('competencia', '>=', deslocarCompetencia(hoje, -MESES_DA_JANELA))),
    useCollection('empresas'),
    useCollection('clientes'),
    useCollection('postos'),
  ] as const
  const ambiente = useAmbiente()
  const { ator: quem } = useAuth()
  const veEventos = usePodeVerValores()
  // First day of the oldest month in the window, the same month from which the medicoes are read.
  const desde = `${deslocarCompetencia(hoje, -MESES_DA_JANELA)}-01`
  // A null key means no request for who may not see values. The key carries the three things the
  // answer depends on, so changing the company asks again.
  const { atual: dosEventos } = useLeitura(
    veEventos ? JSON.stringify([ambiente, desde, empresaId]) : null,
    () => lerEventos({ desde, empresaId: empresaId || null }),
    { seguir: true },
  )
  const eventos = dosEventos?.valor
  const [{ data: contratos }, { data: encerramentos }, { data: medicoes }] = leituras
  const [, , , { data: empresas }, { data: clientes }, { data: postos }] = leituras
  // The events count as pending only for who may see values; for the others they never arrive, and
  // waiting would leave the list loading forever.
  const carregando =
    semContexto ||
    semFaturas ||
    controles.carregando ||
    (veEventos && !dosEventos) ||
    leituras.some(uma => uma.carregando)
  // Only one error reaches the screen: the first found in this order.
  const erro =
    erroDasFaturas ?? erroDoContexto ?? leituras.find(uma => uma.erro)?.erro ?? dosEventos?.erro ?? controles.erro
  const { cfgFat } = controles

  const lido = useMemo(() => {
    const listas = { contratos, encerramentos, medicoes, faturas, empresas, clientes, postos }
    // Worked out from the lists as read, not from the blanked ones that calcularAFaturar gets
    // while loading.
    const inicios = inicioDoFaturamentoPorEmpresa({ cfg: cfgFat, contratos, faturas, ate: hoje })
    const inteiro = calcularAFaturar({
      ...contexto,
      ...listas,
      empresaId,
      quem,
      eventos,
      hoje,
      cfgFat,
      ...((carregando || erro) && NADA),
    })
    return {
      ...listas,
      ...separarAntesDoInicio(inteiro, inicios),
      inicios,
      // Uses the same context and lists as the lines above, so a changed due date is the only
      // difference between the two results.
      comVencimentos: (itens: readonly ItemAFaturar[], vencimentos: ReadonlyMap<string, Dia>) =>
        comOutrosVencimentos(itens, vencimentos, { ...contexto, ...listas, hoje, cfgFat }),
    }
  }, [
    contexto,
    contratos,
    encerramentos,
    medicoes,
    faturas,
    empresas,
    clientes,
    postos,
    eventos,
    cfgFat,
    empresaId,
    quem,
    hoje,
    carregando,
    erro,
  ])
  return { ...lido, hoje, carregando, erro, config: contexto.config, controles }
}

export type LeituraDoAFaturar = ReturnType<typeof useAFaturar>
