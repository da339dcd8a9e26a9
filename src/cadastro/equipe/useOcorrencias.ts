import type { Restricao } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import type { DetalheDaOcorrencia, Ocorrencia } from '@/afastamentos/tipos'
import { DETALHES_DAS_AUSENCIAS, juntarAusenciaEDetalhe } from '@/data/gravacao/ausencias'
import { juntarLeituras, seTiverAcesso } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { podeLerMotivosDasAusencias } from '@/sessao/permissoes/direitos'

/** As ausências, com o motivo para quem o pode ler. A esses, os fatos sem os motivos não bastam: um atestado deixa de o parecer. */
export function useOcorrencias(colecao: string, ...filtros: Restricao[]) {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const leMotivos = colecao !== semColecao && podeLerMotivosDasAusencias(role, permissoes?.papeisExtras, isSuperAdmin)
  const fatos = useCollection<Ocorrencia>(colecao, ...filtros)
  const detalhes = useCollection<DetalheDaOcorrencia>(leMotivos ? DETALHES_DAS_AUSENCIAS : semColecao, ...filtros)
  const data = useMemo(() => juntarAusenciaEDetalhe(fatos.data, detalhes.data), [fatos.data, detalhes.data])
  return { data, ...juntarLeituras(fatos, seTiverAcesso(detalhes)) }
}
