import { gravarDocumento, onde } from '@nuvem/cliente/banco'
import { useMemo } from 'react'
import { useCollection } from '@/data/leituras/ganchos'
import { docDoAmbiente, semColecao } from '@/data/leituras/referencias'
import { useAuth } from '@/sessao/contexto'
import { COLECAO_SAUDE_DAS_AUSENCIAS, podeLerSaude } from '../atestado'
import type { SaudeDaAusencia } from '../tipos'

/** Troca o documento inteiro, e sem passar pela trilha: ela guardaria o diagnóstico. */
export async function gravarSaudeDaAusencia({ grupoId, funcionarioId, cid, medico, local }: SaudeDaAusencia) {
  const nome = local?.nome?.trim().slice(0, 120)
  await gravarDocumento(docDoAmbiente(COLECAO_SAUDE_DAS_AUSENCIAS, grupoId), {
    grupoId,
    funcionarioId,
    ...(cid && { cid }),
    ...(medico && { medico: { ...medico } }),
    ...(nome && { local: { id: local?.id ?? null, nome } }),
  })
}

export function useLeSaude(): boolean {
  const { role, permissoes, isSuperAdmin } = useAuth()
  return podeLerSaude(role, permissoes?.papeisExtras, isSuperAdmin)
}

/** A saúde de cada lançamento da pessoa, pelo `grupoId`; vazio para quem não a pode ler. */
export function useSaudeDaPessoa(funcionarioId: string) {
  const { data, carregando, erro } = useCollection<SaudeDaAusencia & { id: string }>(
    useLeSaude() && funcionarioId ? COLECAO_SAUDE_DAS_AUSENCIAS : semColecao,
    onde('funcionarioId', '==', funcionarioId),
  )
  const porGrupo = useMemo(() => new Map<string, SaudeDaAusencia>(data.map(saude => [saude.id, saude])), [data])
  return { porGrupo, carregando, erro }
}
