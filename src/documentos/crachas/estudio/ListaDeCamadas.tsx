/*
 * Lists the elements of the visible face as layers, topmost first, with buttons to select,
 * restack, hide and lock each one. The order comes straight from the model's campos array, so
 * moving a row means moving the element in that array through moverNaPilha. Row buttons work by
 * element id, so they act on a row that is not the selected one and leave the selection as it is.
 */
import { ChevronDown, ChevronUp, Eye, EyeOff, Lock, LockOpen } from 'lucide-react'
import { juntarClasses } from '@/data/texto/basico'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { moverNaPilha, nomeDoElemento, trocarElemento } from './elementos'
import type { Estudio } from './useEstudio'

export function ListaDeCamadas({ estudio }: { estudio: Estudio }) {
  const { modelo, face, elemento, escolher, mudar } = estudio
  // Later items in campos lie on top, hence the reversal: [a, b, c] is listed as c, b, a. reverse
  // works in place, but filter has already made a new array, so the model keeps its order.
  const daFace = modelo?.campos.filter(campo => campo.face === face).reverse() ?? []
  if (!daFace.length) return <p className="text-sm text-slate-600">Nada na {face} ainda.</p>
  // The flag is flipped from the element inside the updater, not from the value drawn on screen,
  // so two quick presses cancel out.
  const trocar = (id: string, chave: 'oculto' | 'travado') =>
    mudar(atual => trocarElemento(atual, id, este => ({ ...este, [chave]: !este[chave] })))
  return (
    <>
      <p className="mb-2 text-xs text-slate-600">
        O primeiro da lista fica por cima. {daFace.length} elemento(s) na {face}.
      </p>
      <ul className="flex flex-col">
        {daFace.map((campo, i) => {
          // Index 0 is the top layer, so with three rows 'Para cima' is disabled at 0 and 'Para
          // baixo' at 2.
          const { id, oculto, travado } = campo
          return (
            <li
              key={id}
              className={juntarClasses(
                'flex items-center border-b border-slate-100',
                id === elemento?.id && 'bg-marca-50 font-medium',
              )}
            >
              <button
                type="button"
                onClick={() => escolher(campo)}
                className={juntarClasses(
                  'alvo min-w-0 flex-1 truncate px-2 text-left text-sm',
                  oculto ? 'text-slate-500 line-through' : 'text-slate-900',
                )}
              >
                {nomeDoElemento(campo)}
              </button>
              <BotaoIcone
                title="Para cima"
                disabled={i === 0}
                onClick={() => mudar(atual => moverNaPilha(atual, id, 'frente'))}
              >
                <ChevronUp aria-hidden size={16} />
              </BotaoIcone>
              <BotaoIcone
                title="Para baixo"
                disabled={i === daFace.length - 1}
                onClick={() => mudar(atual => moverNaPilha(atual, id, 'tras'))}
              >
                <ChevronDown aria-hidden size={16} />
              </BotaoIcone>
              <BotaoIcone
                title={oculto ? 'Mostrar' : 'Ocultar (não imprime)'}
                aria-label={oculto ? 'Mostrar' : 'Ocultar'}
                onClick={() => trocar(id, 'oculto')}
              >
                {oculto ? <EyeOff aria-hidden size={16} /> : <Eye aria-hidden size={16} />}
              </BotaoIcone>
              <BotaoIcone title={travado ? 'Destravar' : 'Travar'} onClick={() => trocar(id, 'travado')}>
                {travado ? <Lock aria-hidden size={16} /> : <LockOpen aria-hidden size={16} />}
              </BotaoIcone>
            </li>
          )
        })}
      </ul>
    </>
  )
}
