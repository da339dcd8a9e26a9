/*
 * Reads faces from a video, frame by frame, until the decision step gives a verdict or the signal
 * aborts. Each frame first updates the framing guide, and only well-framed ones lead to a
 * descriptor and a comparison. An unreadable frame is logged and passed over, but a failing
 * comparison rejects the whole call.
 */
import { esperar } from '@nuvem/cliente/tarefas'
import { criarGuiaDoRosto, type Enquadramento } from '@/data/rosto/enquadramentoFacial'
import { getFaceDescriptor, getFaceLandmarks } from '@/data/rosto/face'
import type { Conferente } from './conferente'
import { passoDaConferenciaFacial, SEM_LEITURAS, type VereditoDaConferencia } from './decisaoDoRosto'

const PAUSA_MS = 150
const QUADROS_BONS = 2
const QUADROS_ATE_INSISTIR = 3

interface Leitura {
  video: HTMLVideoElement
  esperado: string
  comparar: Conferente
  mostrar: (enquadramento: Enquadramento) => void
  /** Outra pessoa cadastrada está diante da câmera. */
  aoVerOutro: () => void
  sinal: AbortSignal
}

const semLer = (erro: unknown) => {
  console.warn('[rosto] quadro não lido', erro)
  return null
}

/** Um quadro depois do outro, até conferir ou desistir; nulo quando a janela se fecha antes. Só falha se não dá para comparar. */
export async function conferirPelaCamera(leitura: Leitura): Promise<VereditoDaConferencia | null> {
  const { video, esperado, comparar, mostrar, aoVerOutro, sinal } = leitura
  const guiar = criarGuiaDoRosto()
  let estado = SEM_LEITURAS
  let [semRosto, bons] = [0, 0]
  while (!sinal.aborted) {
    const rosto = await getFaceLandmarks(video, semRosto >= QUADROS_ATE_INSISTIR).catch(semLer)
    // The window may have closed during the wait, so this comes before anything is shown.
    if (sinal.aborted) return null
    semRosto = rosto ? 0 : semRosto + 1
    const enquadramento = guiar(rosto?.box, video.videoWidth, video.videoHeight)
    mostrar(enquadramento.pode ? { ...enquadramento, instrucao: 'Lendo…' } : enquadramento)
    bons = enquadramento.pode ? bons + 1 : 0
    if (bons >= QUADROS_BONS) {
      // The next comparison needs two new good frames in a row.
      bons = 0
      const lido = await getFaceDescriptor(video, true).catch(semLer)
      // A null descriptor skips the decision, so it counts neither for nor against the person.
      const comparado = lido && (await comparar(lido.descriptor))
      if (sinal.aborted) return null
      if (comparado) {
        const { estado: novo, veredito } = passoDaConferenciaFacial(estado, { ...comparado, esperado })
        if (veredito) return veredito
        estado = novo
        if (comparado.ehDeOutraPessoa) aoVerOutro()
      }
    }
    await esperar(PAUSA_MS)
  }
  return null
}
