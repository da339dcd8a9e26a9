/*
 * Lists monthly inspections as clickable rows with date, author, mileage, damage count and
 * confirmation state. It renders nothing when there are none, so callers can place it without
 * checking. The confirmation label comes from the caller through `conferencia`, and opening a row
 * hands the whole inspection back.
 */
import { dataHoraBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import type { RotuloDaConfirmacao } from '../regras/frota'
import type { Vistoria } from '../tipos'
import { kmEmTexto } from '../usos/textos'
import { TONS_DA_CONFIRMACAO } from './tons'

interface Props {
  mensais: readonly Vistoria[]
  conferencia: (vistoria: Vistoria) => RotuloDaConfirmacao
  aoAbrir: (vistoria: Vistoria) => void
  comPlaca?: boolean
}

/**
 * Counts the parts whose `situacao` is "avaria"; other recorded parts do not count. With three
 * parts recorded and one damaged, it shows one "avaria"; with none damaged, or no parts at all, it
 * shows "sem avaria".
 */
function Avarias({ partes }: Vistoria) {
  const quantas = Object.values(partes).filter(({ situacao }) => situacao === 'avaria').length
  return quantas ? (
    <span className="text-red-700">{pluralizar(quantas, 'avaria', 'avarias')}</span>
  ) : (
    <span className="text-emerald-700">sem avaria</span>
  )
}

export const ListaDeMensais = ({ mensais, conferencia, aoAbrir, comPlaca = true }: Props) =>
  mensais.length > 0 && (
    <section>
      <CartaoTitulo>
        Vistorias mensais {comPlaca ? 'no período' : 'deste carro no período'} ({mensais.length})
      </CartaoTitulo>
      <ul className="cartao divide-y divide-slate-100 p-0">
        {mensais.map(vistoria => {
          // A confirmed inspection is reworded as "Conferida" plus the detail, while the other
          // states show their own text and leave the detail out.
          const { tom, texto, detalhe } = conferencia(vistoria)
          return (
            <li key={vistoria.id}>
              <button
                type="button"
                onClick={() => aoAbrir(vistoria)}
                className="flex w-full flex-wrap items-center gap-x-4 gap-y-1 px-3 py-2.5 text-left text-sm hover:bg-slate-50"
              >
                {comPlaca && <b className="font-semibold">{vistoria.placa}</b>}
                <span className="tabular-nums">{dataHoraBr(vistoria.em)}</span>
                <span>{vistoria.motoristaNome || 'sem nome'}</span>
                {vistoria.km !== null && <span className="tabular-nums">{kmEmTexto(vistoria.km)}</span>}
                <Avarias {...vistoria} />
                <span className="ml-auto">
                  <Selo tom={TONS_DA_CONFIRMACAO[tom]}>{tom === 'confirmada' ? `Conferida ${detalhe}` : texto}</Selo>
                </span>
              </button>
            </li>
          )
        })}
      </ul>
    </section>
  )
