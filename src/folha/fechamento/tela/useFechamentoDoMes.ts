/*
 * Gathers all that the closing screen needs for one month and company: closings, eSocial records
 * and events, guides, steps and deadlines. Reads are switched by permission, with semColecao
 * standing in where the user may not read or the data is not needed. The closing and the record
 * found for the month decide whether guides must be estimated, and only then are employees,
 * parameters, the previous payroll and separate payments read. guiasDoMes and passosDoMes then
 * turn the result into what is shown.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { encargosDaEmpresa } from '@/cadastro/empresas/encargos'
import { ambienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { doCatalogo } from '@/cadastro/esocial/catalogoDeEventos'
import { ambienteQueConta, registroDoMes } from '@/cadastro/esocial/competencia'
import { SITUACOES_EM_ABERTO } from '@/cadastro/esocial/situacoes'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { Empresa } from '@/cadastro/tipos'
import { agendaTributaria } from '@/data/base/agenda'
import { type Mes, somarMeses } from '@/data/calendario/dias'
import { diaDeReferencia } from '@/data/calendario/periodoDeApuracao'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection, useDoc } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { lerNaPagina } from '@/data/leituras/umaVez'
import { useLeitura } from '@/data/leituras/useLeitura'
import { naData } from '@/data/passado/passado'
import { guiasDoMes } from '@/esocial/mes/guiasDoMes'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { lerComplementaresDoMes, lerRescisoesDoMes } from '../../diferencas/lerPagamentos'
import { filtrosDasPagasAntes } from '../../ferias/recibosDoMes'
import { type CabecalhoDaFolha, folhaFechadaVigente, idDaFolhaFechada } from '../../folhaFechada'
import { useFolhaFechada } from '../useFolhaFechada'
import { passosDoMes } from './passosDoMes'

/** O que não passa pela folha do mês. */
async function lerPagoAParte(mes: Mes) {
  // The three reads run together, and a failure in one rejects the whole, so no partial sum of
  // payments comes out.
  const [rescisoes, complementares, feriasPagasAntes] = await Promise.all([
    lerRescisoesDoMes(lerNaPagina, mes),
    lerComplementaresDoMes(lerNaPagina, mes),
    lerNaPagina('ferias', ...filtrosDasPagasAntes(mes)),
  ])
  return { pagamentos: { rescisoes, complementares }, feriasPagasAntes }
}

/** O que vale; na falta dele, o que foi reaberto. */
function fechamentoDoMes(fechadas: readonly CabecalhoDaFolha[], mes: Mes, empresaId: string): CabecalhoDaFolha | null {
  const pelo = (id: string) => fechadas.find(fechada => fechada.id === id)
  // The order is the rule: the closing in force, then the company's own document, then the one
  // whose id is just the month. The last two can find a reopened closing, which the steps need in
  // order to say "reaberta".
  return folhaFechadaVigente(fechadas, mes, empresaId) ?? pelo(idDaFolhaFechada(mes, empresaId)) ?? pelo(mes) ?? null
}

export function useFechamentoDoMes(competencia: Mes, empresa: Empresa | null) {
  const { ator } = useAuth()
  const empresaId = empresa?.id ?? ''
  // Twelve months going backwards, the requested one first: for 2025-02 the list runs from 2025-02
  // to 2024-03. The positions 0 and 1 used below depend on this order.
  const doze = Array.from({ length: 12 }, (_, i) => somarMeses(`${competencia}-01`, -i).slice(0, 7))
  const fechadas = useCollection('folhas_fechadas', onde('competencia', 'in', doze))
  const registros = useCollection('esocial_competencias', onde('competencia', 'in', doze))
  // Requires access to the whole collection. Without it the events stay unread and the steps
  // receive null instead of an empty list.
  const leOEsocial = !!ator && leColecaoInteira('esocial_eventos', ator)
  const config = useDoc(leOEsocial ? 'esocial_config' : semColecao, empresaId)
  // Brings the month and also the bare year, such as 2025-02 and 2025, because the 13th is filed
  // under the year. Those of the month are separated later in doMes.
  const eventos = useCollection(
    leOEsocial && empresaId ? 'esocial_eventos' : semColecao,
    onde('competencia', 'in', [competencia, competencia.slice(0, 4)]),
    onde('empresaId', '==', empresaId),
  )
  // No competence filter here: an open registration event from an earlier month still holds up
  // this one.
  const emAberto = useCollection(
    leOEsocial && empresaId ? 'esocial_eventos' : semColecao,
    onde('empresaId', '==', empresaId),
    onde('situacao', 'in', SITUACOES_EM_ABERTO),
  )

  const ambiente = leOEsocial ? ambienteDoEsocial(config.data) : null
  const meses = doze.map(mes => ({
    competencia: mes,
    fechamento: fechamentoDoMes(fechadas.data, mes, empresaId),
    registro: registroDoMes(registros.data, mes, empresaId, ambiente),
  }))
  const { fechamento, registro } = meses[0]!
  const { folha, erro: erroDasLinhas } = useFolhaFechada(fechamento)
  const anterior = meses[1]!.fechamento
  // Estimation is worth its reads only when the payroll was closed and the government has not yet
  // supplied guides. It also needs access to all employees.
  const estima = !!fechamento && !registro?.conferencia?.guias && !!ator && leColecaoInteira('funcionarios', ator)
  // De todas as empresas: quem se transferiu depois foi pago por esta.
  const fichas = useCollection(estima ? 'funcionarios' : semColecao)
  // A reopened previous month is not used, since its figures are no longer settled.
  const doMesAnterior = useFolhaFechada(estima && !anterior?.reabertaEm ? anterior : null)
  const dp = useDoc<ParametrosDoDp & { id: string }>(estima ? 'config' : semColecao, 'dp')
  const pagoAParte = useLeitura(estima ? `pago à parte ${competencia}` : null, () => lerPagoAParte(competencia)).atual
  const daEstimativa = [fichas, dp, doMesAnterior]
  // The first failure found ends the estimate. It is returned separately from erro, so the rest of
  // the screen can still work.
  const erroDaEstimativa = daEstimativa.find(({ erro }) => erro)?.erro ?? pagoAParte?.erro
  // Com só parte das leituras, a guia sairia menor do que é, sem dizer.
  const estimando = estima && !erroDaEstimativa && (!pagoAParte || daEstimativa.some(({ carregando }) => carregando))
  const semEstimativa = estimando || !!erroDaEstimativa
  const doMes = eventos.data.filter(e => e.competencia === competencia && e.ambiente === ambienteQueConta(ambiente))
  // Only table and employment events count as registrations; open payroll events are judged by
  // their own steps.
  const cadastrosEmAberto = emAberto.data.filter(
    e => e.ambiente === ambiente && ['tabela', 'vinculo'].includes(doCatalogo(e.codigo)?.familia ?? ''),
  )
  const conferencia = registro?.conferencia
  // While the estimate is incomplete or failed, or the month is reopened, folhaDoMes goes in as
  // null, so no amount is estimated from it. Government figures in conferencia still pass through.
  // The employer rate is taken from the company as it was on the reference day of the month, not
  // as it is today.
  const guias = useMemo(
    () =>
      guiasDoMes(
        {
          conferencia,
          folhaAnterior: doMesAnterior.folha,
          folhaDoMes: folha?.reabertaEm || semEstimativa ? null : folha,
          ...pagoAParte?.valor,
          inssPatronalPct: empresa
            ? encargosDaEmpresa([naData(empresa, diaDeReferencia(competencia))], dp.data, empresa.id).inssPatronalPct
            : 0,
        },
        fichas.data.length ? mapaPorId(fichas.data) : null,
        competencia,
      ),
    [conferencia, folha, doMesAnterior.folha, semEstimativa, pagoAParte, empresa, dp.data, fichas.data, competencia],
  )
  // estimando also covers the time when the closing is known but its lines have not arrived.
  // passos receives null events for those without access, which is what hides the steps.
  return {
    competencia,
    empresa,
    carregando: fechadas.carregando,
    /** Até lá, não se sabe se o governo já aceitou alguma coisa. */
    lendoOEsocial: [config, eventos, emAberto, registros].some(({ carregando }) => carregando),
    erro: fechadas.erro ?? erroDasLinhas ?? registros.erro ?? config.erro ?? eventos.erro ?? emAberto.erro,
    meses,
    fechamento,
    folha,
    registro,
    ambiente,
    eventos: eventos.data,
    eventosDoMes: doMes,
    guias,
    estimando: estimando || (!!fechamento && !folha),
    erroDaEstimativa,
    passos: passosDoMes({ fechamento, registro, ambiente, eventos: leOEsocial ? doMes : null, cadastrosEmAberto }),
    prazos: agendaTributaria(competencia),
  }
}

export type FechamentoDoMes = ReturnType<typeof useFechamentoDoMes>
