/*
 * Gathers what the screen for one company and one month needs, then hands it to montarVistaDoMes.
 * The month's record and the requested environment together settle ambienteDaVista, which in turn
 * filters the events and feeds useEmpregador. The closed payroll takes two steps: the list for the
 * month first, then the sheet that folhaFechadaVigente picks from it. The result joins the
 * computed view, the month's events and the combined state of seven reads.
 */
import { onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { idsDoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { registroDoMes } from '@/cadastro/esocial/competencia'
import type { Empresa } from '@/cadastro/tipos'
import { temEscalaDeFreelancer } from '@/cadastro/vinculo'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { useFolhaFechada } from '@/folha/fechamento/useFolhaFechada'
import { folhaFechadaVigente } from '@/folha/folhaFechada'
import { COLECOES_DO_ESOCIAL } from '../../eventos/colecoes'
import type { EventoEsocial } from '../../tipos'
import { montarVistaDoMes } from './montarVistaDoMes'
import { useEmpregador } from './useEmpregador'
import { useRegistrosDosMeses } from './useRegistrosDosMeses'

export function useVistaDoMes(empresa: Empresa, competencia: Mes, ambiente: AmbienteDoEsocial) {
  const { linhas } = useFonteDaBase()
  // Turning 'desligado' into null lets the ?? chain below fall through to the environment stored
  // in the month's record.
  const ligado = ambiente === 'desligado' ? null : ambiente
  const registros = useRegistrosDosMeses([competencia])
  const registro = registroDoMes(registros.data, competencia, empresa.id, ligado)
  // With ambiente 'desligado' and a record made in 'restrita', the view uses 'restrita'; with no
  // record it is null. A company that was switched off can therefore still show a month it had
  // already worked on.
  const ambienteDaVista = ligado ?? (registro?.ambiente as AmbienteDoEsocial | undefined) ?? null
  const empresas = useCollection('empresas')
  // The query covers all the ids idsDoEmpregador returns, not just this company's, and leaves the
  // environment out; doEmpregador narrows that down in memory.
  const eventos = useCollection<EventoEsocial>(
    COLECOES_DO_ESOCIAL.eventos,
    onde('empresaId', 'in', idsDoEmpregador(empresas.data, empresa.id)),
    onde('competencia', '==', competencia),
  )
  const fechadas = useCollection('folhas_fechadas', onde('competencia', '==', competencia))
  const fechada = useFolhaFechada(folhaFechadaVigente(fechadas.data, competencia, empresa.id) ?? null)
  const pessoas = useCollection('funcionarios')
  const lotacoes = useCollection('escalas')
  const [folha, funcionarios, escalas] = [fechada.folha, pessoas.data, lotacoes.data]
  const empregador = useEmpregador(empresa, ambienteDaVista)

  // Grouping the escalas once per change turns each lookup by person into a Map read instead of a
  // scan. A person with no escala gets an empty list.
  const freelancerPelaLotacao = useMemo(() => {
    const porPessoa = agruparPor(escalas, ({ funcionarioId }) => funcionarioId)
    return (id: string) => temEscalaDeFreelancer(id, porPessoa.get(id) ?? [])
  }, [escalas])
  // Memoized because filter returns a new array on each call, which would make the
  // montarVistaDoMes memo below recompute on every render.
  const doEmpregador = useMemo(
    () => eventos.data.filter(evento => evento.ambiente === ambienteDaVista),
    [eventos.data, ambienteDaVista],
  )
  const { eventosDoMes, ...vista } = useMemo(
    () =>
      montarVistaDoMes({
        empresa,
        competencia,
        registro,
        folha,
        funcionarios,
        freelancerPelaLotacao,
        linhas,
        ambiente: ambienteDaVista,
        doEmpregador,
        hoje: hoje(),
      }),
    [empresa, competencia, registro, folha, funcionarios, freelancerPelaLotacao, linhas, ambienteDaVista, doEmpregador],
  )
  return {
    vista: { ...vista, empregador },
    eventosDoMes,
    ambienteDaVista,
    ...juntarLeituras(empresas, eventos, registros, fechadas, fechada, pessoas, lotacoes),
  }
}
