import { temRede } from '@nuvem/cliente/aparelho'
import { esperar } from '@nuvem/cliente/tarefas'
import { dataHoraBrAs } from '@/data/calendario/textos'
import { addItem } from '@/data/gravacao/itens'
import { gravarComPendencia } from '@/data/offline/gravarComPendencia'
import { dispensarPendencia } from '@/data/offline/pendencias'
import { registrarFalhaDoRelogio } from '../aparelhos/telemetria/telemetria'
import type { Ponto } from '../tipos'

export type DestinoDaBatida = 'gravada' | 'pendente' | 'recusada'

/**
 * Espera um pouco pelo servidor, e mais um pouco se há rede; a gravação que demora segue sozinha. Recusada depois que a
 * pessoa foi embora, a batida fica à vista no pé da página.
 */
export async function gravarBatida(
  batida: Omit<Ponto, 'id'>,
  esperaMs: number,
  maisComRedeMs = 0,
): Promise<DestinoDaBatida> {
  const gravacao = addItem('pontos', batida)
  const resposta = gravacao.then(
    () => 'gravada' as const,
    (erro: unknown) => {
      console.error('[Ponto] Servidor recusou/falhou o registro:', erro)
      registrarFalhaDoRelogio('gravacao', erro)
      return 'recusada' as const
    },
  )
  const rotulo = `${batida.tipo} de ${batida.funcionarioNome}, ${dataHoraBrAs(batida.data)} (NSR ${batida.nsr})`
  const { pendenciaId } = await gravarComPendencia(gravacao, esperaMs, rotulo)
  const destino = await Promise.race([resposta, esperar(temRede() ? maisComRedeMs : 0).then(() => 'pendente' as const)])
  // Quem bateu ainda está aqui, e fica sabendo pela própria tela.
  if (destino === 'recusada' && pendenciaId) dispensarPendencia(pendenciaId)
  return destino
}
