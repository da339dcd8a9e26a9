/*
 * Shows the result of a record for a few seconds and then leaves by itself. Green stands for an
 * entry and blue for an exit, and optional details appear only when the card has them.
 */
import { CircleCheck, CloudOff } from 'lucide-react'
import { usePerderiaAoFechar } from '@/data/offline/usePerderiaAoFechar'
import { juntarClasses } from '@/data/texto/basico'
import type { CartaoDaPorta } from './registrar'
import { useFazerSozinho } from './useFazerSozinho'

/**
 * Also the time a person has to read the offline warning.
 */
const NA_TELA_MS = 5_000

interface Props {
  cartao: CartaoDaPorta
  frase?: string
  aoSair: () => void
}

export function CartaoDoRegistro({ cartao, frase, aoSair }: Props) {
  // zonas defaults to an empty list, so cards without zones skip that line.
  const { nome, tipo, hora, saida, pendente, detalhe, zonas = [], placa } = cartao
  // Matters just for a pending card: it separates a record that would vanish with the page from
  // one already kept on the device, and the warning changes accordingly.
  const soNestaPagina = usePerderiaAoFechar()
  useFazerSozinho(aoSair, NA_TELA_MS)
  return (
    <section
      aria-label="Registro"
      aria-live="polite"
      className={juntarClasses('w-full max-w-2xl rounded-3xl p-8 text-white', saida ? 'bg-blue-700' : 'bg-emerald-700')}
    >
      <CircleCheck aria-hidden size={72} className="mx-auto" />
      <p className="mt-3 text-2xl font-semibold">{tipo}</p>
      <h1 className="text-4xl font-semibold text-balance">{nome}</h1>
      <p className="text-7xl leading-tight font-semibold tabular-nums">{hora}</p>
      {detalhe && <p className="text-xl">{detalhe}</p>}
      {zonas.length > 0 && <p className="text-xl">Pode ir: {zonas.join(', ')}</p>}
      {placa && <p className="text-xl">Veículo {placa}</p>}
      {frase && <p className="mt-3 text-lg text-balance">{frase}</p>}
      {pendente && (
        <p className="mt-4 flex items-center gap-3 rounded-lg bg-amber-100 px-3 py-2 text-left text-amber-950">
          <CloudOff aria-hidden className="shrink-0" />
          {soNestaPagina
            ? 'Sem rede: o registro só existe nesta página. Não a feche até a rede voltar.'
            : 'Sem rede: está guardado neste aparelho e sobe sozinho quando ela voltar.'}
        </p>
      )}
    </section>
  )
}
