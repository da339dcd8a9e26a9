import type { Dia } from '@/data/calendario/dias'
import type { Ator } from '@/sessao/permissoes/ator'
import type { ModeloChecklist } from '../checklistMotor'
import { cuidaDosChecklists } from '../direitos'
import { modeloAtivo, previstoNoDia } from '../rotinaDosChecklists'

/** Os checklists que a pessoa faz hoje: os do posto dela e os que estão no nome dela; a central vê todos. */
export function rotinaDaPessoa(
  modelos: readonly ModeloChecklist[],
  quem: Ator,
  postosDela: ReadonlySet<string>,
  hoje: Dia,
): ModeloChecklist[] {
  const todos = cuidaDosChecklists(quem)
  const funcionarioId = quem.perfil?.funcionarioId
  return modelos.filter(
    modelo =>
      modeloAtivo(modelo) &&
      !modelo.paraVisita &&
      previstoNoDia(modelo, hoje) &&
      (todos ||
        (!!modelo.postoId && postosDela.has(modelo.postoId)) ||
        (!!funcionarioId && modelo.funcionarioId === funcionarioId)),
  )
}
