import { abrirPapel } from '@/data/papel/abrir'
import type { ContextoDosAlertas } from '../bens/alertas'
import type { Ativo } from '../tipos'
import { type IdDoRelatorio, relatorioDoAcervo } from './catalogoDeRelatorios'
import { type EmissaoDoRelatorio, papelDoRelatorioDoAcervo } from './relatorioDoAcervo'

/** A frase do que não deu certo, ou nulo. */
export const abrirRelatorioDoAcervo = (
  id: IdDoRelatorio,
  ativos: readonly Ativo[],
  ctx: ContextoDosAlertas,
  emissao: Omit<EmissaoDoRelatorio, 'agoraMs'>,
): string | null =>
  abrirPapel(
    papelDoRelatorioDoAcervo(relatorioDoAcervo(id, ativos, ctx), { ...emissao, agoraMs: Date.now() }),
    'o relatório',
  )
