/*
 * Starts the face capture as soon as the step mounts and shows its progress in the frame. A
 * successful reading goes to the parent through aoLer, in plain arrays. The parent owns the
 * sending state, which disables the buttons, and decides what going back means.
 */
import { useEffect } from 'react'
import { MolduraDaSelfie } from '@/data/rosto/MolduraDaSelfie'
import { useCapturaSelfie } from '@/data/rosto/useCapturaSelfie'
import { Botao } from '@/data/ui/pagina/Botao'

export interface RostoLido {
  descriptor: number[]
  amostras: number[][]
  descriptorV2: number[] | null
  retrato: string | null
}

interface Props {
  cor: string
  enviando: boolean
  aoLer: (rosto: RostoLido) => void
  aoVoltar: () => void
}

/** A câmera só fica ligada enquanto este passo está na tela. */
export function PassoDoRosto({ cor, enviando, aoLer, aoVoltar }: Props) {
  // The descriptor and each sample are copied into ordinary arrays because RostoLido promises
  // number[]; descriptorV2 and retrato pass through untouched.
  const captura = useCapturaSelfie(({ descriptor, amostras, descriptorV2, retrato }) =>
    aoLer({
      descriptor: Array.from(descriptor),
      amostras: amostras.map(amostra => Array.from(amostra)),
      descriptorV2,
      retrato,
    }),
  )
  const { iniciar, erro } = captura
  // The void keeps the result of iniciar from reaching React, which accepts only a cleanup
  // function or undefined from an effect.
  useEffect(() => void iniciar(), [iniciar])
  return (
    <div className="flex flex-col gap-4">
      <MolduraDaSelfie estado={captura} cor={cor} />
      <p className="text-sm text-slate-700">
        <b>A foto e a leitura do seu rosto</b> ficam no seu cadastro: é por elas que a porta dos eventos o reconhece.
        Fique num lugar claro, sem boné e sem óculos escuros.
      </p>
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" disabled={enviando} onClick={aoVoltar}>
          Voltar
        </Botao>
        {erro && (
          <Botao disabled={enviando} onClick={() => void iniciar()}>
            Tentar de novo
          </Botao>
        )}
      </div>
    </div>
  )
}
