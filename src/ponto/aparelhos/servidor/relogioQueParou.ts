import type { Banco } from '@nuvem/servidor/banco'
import { paraMs } from '@/data/calendario/fuso'
import type { Aparelho } from '@/shell/aparelho/aparelho'
import { normalizarPostos, postosDoRelogio } from '../../bater/postosDoRelogio'
import type { DispositivoPareado } from '../../tipos'
import { CONECTADO_MS } from '../central/situacaoDoAparelho'
import type { ParadaDoRelogio, SaudeDoRelogio } from '../saude/saude'

/** Zero, se nenhum deu sinal. */
export const ultimoSinalDosTablets = (tablets: readonly Aparelho[] = []): number =>
  Math.max(0, ...tablets.map(({ ultimoAcesso }) => paraMs(ultimoAcesso) ?? 0))

async function ondeFica(banco: Banco, raiz: string, { clienteId, postoId }: DispositivoPareado): Promise<string> {
  const caminhos = [clienteId && `clientes/${clienteId}`, postoId && `postos/${postoId}`].filter(Boolean)
  const lugares = await Promise.all(caminhos.map(caminho => banco.ler<{ nome?: string }>(`${raiz}/${caminho}`)))
  return lugares.flatMap(lugar => lugar?.nome || []).join(' · ')
}

/** O que a parada guarda do relógio, que ainda pode ser removido. */
export const relogioQueParou = async (banco: Banco, raiz: string, relogio: DispositivoPareado) => ({
  dispositivoId: relogio.id,
  dispositivoNome: relogio.nome ?? '',
  onde: await ondeFica(banco, raiz, relogio),
  atendia: { clienteId: relogio.clienteId ?? null, ...normalizarPostos(postosDoRelogio(relogio)) },
})

/**
 * Um tablet desligado pela central já não entrega nada: pode ter sido roubado. Se estava sem sinal, o que lá se bateu perdeu-se, e
 * quem fecha a folha pergunta por esses dias, como pelos de um relógio parado. O que já se sabia parado fecha-o a conferência.
 */
export async function anotarDesligadoSemSinal(
  banco: Banco,
  ambiente: string,
  relogio: DispositivoPareado,
  emMs: number,
): Promise<void> {
  const raiz = `orgs/${ambiente}`
  const saude = await banco.ler<SaudeDoRelogio>(`${raiz}/relogios_saude/${relogio.id}`)
  if (saude?.episodio) return
  const tablets = await banco.buscar<Aparelho>(`${raiz}/aparelhos`, { filtros: [['dispositivoTipo', '==', 'ponto']] })
  const desdeMs = ultimoSinalDosTablets(
    tablets.filter(({ dispositivoPareadoId }) => dispositivoPareadoId === relogio.id),
  )
  if (!desdeMs || emMs - desdeMs <= CONECTADO_MS) return
  const parada: Omit<ParadaDoRelogio, 'id'> = {
    ...(await relogioQueParou(banco, raiz, relogio)),
    tipo: 'sem_sinal',
    desdeMs,
    // De quando se calou, e não de quando alguém arrumou a lista: o que não serve há meses não diz nada das faltas de agora.
    abertoEmMs: desdeMs,
    fechadoEmMs: emMs,
    motivoFechamento: 'desativado',
  }
  await banco.gravar(`${raiz}/relogios_episodios/${relogio.id}_${emMs}`, { ...parada })
}
