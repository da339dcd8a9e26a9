import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import { gravarEmLote } from '@/data/gravacao/lote'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { type AssinaturaDoChecklist, type ExecucaoChecklist, quemVeOChecklist } from '../checklistMotor'

export type NovaExecucao = Omit<ExecucaoChecklist, 'id'>

/**
 * A execução e o desenho da assinatura entram juntos. Responde se chegou agora; sem sinal, sobe depois, e `aoRecusar` ainda
 * pode ser chamado.
 */
export async function gravarExecucao(
  id: string,
  execucao: NovaExecucao,
  desenho: string | null,
  aoRecusar = () => {},
): Promise<boolean> {
  const { funcionarioUid, postoId, clienteId, checklistNome, postoNome } = execucao
  // O servidor o põe outra vez; aqui serve ao telefone sem sinal, que só mostra a cada um os seus.
  const visivelA = quemVeOChecklist(funcionarioUid, postoId)
  const assinatura: Omit<AssinaturaDoChecklist, 'id'> = { dataUrl: desenho ?? '', visivelA, postoId, clienteId }
  let motivo: unknown
  const gravacao = gravarEmLote([
    { name: 'checklists_execucoes', id, data: { ...execucao, visivelA }, criar: true, semLog: true },
    ...(desenho ? [{ name: 'checklists_assinaturas' as const, id, data: assinatura, criar: true, semLog: true }] : []),
  ]).catch(erro => {
    motivo = erro
    aoRecusar()
    throw erro
  })
  // Numa rota, o mesmo checklist se faz em muitos postos.
  const rotulo = [`Checklist "${checklistNome}"`, postoNome].filter(Boolean).join(' — ')
  const { sincronizado, rejeitado } = await gravarComPendencia(gravacao, 2_500, rotulo)
  if (rejeitado) throw motivo
  return sincronizado
}

/**
 * A que já estava a caminho quando a página se fechou a meio do envio, como ficou gravada. Uma execução não muda:
 * mandá-la de novo seria recusado para sempre.
 */
export const execucaoJaMandada = (id: string): Promise<NovaExecucao | null> =>
  lerVersaoAnterior('checklists_execucoes', id) as Promise<NovaExecucao | null>
