/*
 * Reads the two face bases and measures each in a Worker of its own, so the comparisons don't
 * freeze the screen. medirAsBases passes the signal and the progress callback to medirAParte,
 * which settles on the worker's result, its error or an abort, and terminates the worker in any of
 * these cases.
 */
import { lerUmaVez } from '@/data/leituras/umaVez'
import type { Acompanhamento, Andamento } from '@/data/trabalho/emFatias'
import type { BiometriaFacial } from '../../tipos'
import type { MedidaDaBase } from './regua'
import type { MedidasDasBases } from './relatorio'

function medirAParte(rostos: BiometriaFacial[], { sinal, aoAvancar }: Required<Acompanhamento>): Promise<MedidaDaBase> {
  // Needed before listening: a signal that is already aborted doesn't fire 'abort' again, and the
  // second base would start after a stop.
  sinal.throwIfAborted()
  const trabalhador = new Worker(new URL('./trabalhadorDaRegua.ts', import.meta.url), { type: 'module' })
  return new Promise<MedidaDaBase>((pronto, falhou) => {
    sinal.addEventListener('abort', () => falhou(sinal.reason))
    trabalhador.onmessage = ({ data }: MessageEvent<{ medida: MedidaDaBase } | Andamento>) =>
      'medida' in data ? pronto(data.medida) : aoAvancar(data)
    trabalhador.onerror = ({ message }) => falhou(new Error(message))
    // Sends just the fields the ruler reads, so names and photos aren't copied to the worker.
    trabalhador.postMessage(
      rostos.map(({ funcionarioId, descriptor, amostras, ativo }) => ({ funcionarioId, descriptor, amostras, ativo })),
    )
  }).finally(() => trabalhador.terminate())
}

export async function lerAsBases(): Promise<Record<keyof MedidasDasBases, BiometriaFacial[]>> {
  const [ponto, eventos] = await Promise.all([lerUmaVez('biometria'), lerUmaVez<BiometriaFacial>('biometria_eventos')])
  return { ponto, eventos }
}

export async function medirAsBases(acompanhamento: Required<Acompanhamento>): Promise<MedidasDasBases> {
  const { ponto, eventos } = await lerAsBases()
  // The awaits run in sequence, so one worker exists at a time and progress from the two bases
  // doesn't mix.
  return { eventos: await medirAParte(eventos, acompanhamento), ponto: await medirAParte(ponto, acompanhamento) }
}
