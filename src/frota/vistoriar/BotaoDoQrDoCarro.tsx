/*
 * Lets the user pick a car by scanning its QR code: the button opens the reader, and the text read
 * is matched against the given cars, ending in aoAchar with the id or in an error toast.
 */
import { QrCode } from 'lucide-react'
import { useState } from 'react'
import { LeitorQR } from '@/data/aparelho/LeitorQR'
import { useToast } from '@/data/ui/avisos/toasts'
import { Botao } from '@/data/ui/pagina/Botao'
import { lerQrDoCarro } from '../conferir/lerQrDoCarro'
import type { Veiculo } from '../tipos'

interface Props {
  veiculos: readonly Veiculo[]
  aoAchar: (veiculoId: string) => void
}

export function BotaoDoQrDoCarro({ veiculos, aoAchar }: Props) {
  const notify = useToast()
  const [lendo, setLendo] = useState(false)

  function aoLer(texto: string) {
    // Closed before matching, so the reader goes away even when no car is found.
    setLendo(false)
    const { veiculo, motivo } = lerQrDoCarro(texto, veiculos)
    if (veiculo) aoAchar(veiculo.id)
    else notify(motivo, 'error')
  }

  return (
    <>
      <Botao variante="secundario" icone={<QrCode aria-hidden size={16} />} onClick={() => setLendo(true)}>
        Ler o QR do carro
      </Botao>
      {lendo && <LeitorQR titulo="Aponte para o QR do carro" aoLer={aoLer} aoFechar={() => setLendo(false)} />}
    </>
  )
}
