/*
 * Lists the subjects found in the panel's pieces, with buttons to rename, move up and move down,
 * and one to split the cards by subject. It changes nothing itself: subjects are derived from
 * pecas on each render, and every action goes to the parent through a callback. The parent must
 * hand back new pieces for the list to show the result.
 */
import { ArrowDown, ArrowUp, Pencil } from 'lucide-react'
import { pluralizar } from '@/data/texto/basico'
import { pedirTexto } from '@/data/ui/janelas/perguntas'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { PecaDoPainel } from '../quadro/tipos'
import { assuntosDe, type Passo } from './pecas'

interface Props {
  pecas: readonly PecaDoPainel[]
  /**
   * The step is -1 for up and 1 for down, counted in whole subjects, not cards.
   */
  aoMover: (assunto: string, passo: Passo) => void
  /**
   * Either name can be empty: assunto is '' for the cards without a subject.
   */
  aoRenomear: (assunto: string, novo: string) => void
  aoSeparar: () => void
}

export function AssuntosDoPainel({ pecas, aoMover, aoRenomear, aoSeparar }: Props) {
  const assuntos = assuntosDe(pecas)

  // Asks for the new name before anything changes. The group without a subject has no name to
  // show, so the dialog title asks to give it one instead.
  async function renomear(assunto: string) {
    const novo = await pedirTexto({
      titulo: assunto ? `Renomear ${assunto}` : 'Dar um assunto a estes cartões',
      rotulo: 'Assunto',
      inicial: assunto,
      confirmar: 'Renomear',
    })
    // null means there is no answer to apply, so nothing is called. An empty string does go
    // through, which is why the test is against null and not for a truthy value.
    if (novo !== null) aoRenomear(assunto, novo)
  }

  return (
    <div className="flex flex-col gap-3">
      <div>
        <h3 className="text-sm font-semibold text-slate-900">Assuntos do painel</h3>
        <p className="text-sm text-slate-600">
          Escolha um cartão no painel para mudar título, tamanho, empresa e quem vê.
        </p>
      </div>
      <ul className="divide-y divide-slate-200 text-sm">
        {assuntos.map(({ nome, pecas: dele }, i) => {
          // Buttons need a spoken name even for the unnamed group, otherwise their titles would
          // end in nothing.
          const dito = nome || 'sem assunto'
          return (
            <li key={nome} className="flex items-center gap-1 py-1">
              <span className="min-w-0 flex-1">
                <span className="block truncate">{nome || 'Sem assunto'}</span>
                <span className="text-xs text-slate-600">{pluralizar(dele.length, 'cartão', 'cartões')}</span>
              </span>
              <BotaoIcone title={`Renomear ${dito}`} onClick={() => renomear(nome)}>
                <Pencil aria-hidden size={16} />
              </BotaoIcone>
              <BotaoIcone title={`Subir ${dito}`} disabled={i === 0} onClick={() => aoMover(nome, -1)}>
                <ArrowUp aria-hidden size={16} />
              </BotaoIcone>
              <BotaoIcone
                title={`Descer ${dito}`}
                disabled={i === assuntos.length - 1}
                onClick={() => aoMover(nome, 1)}
              >
                <ArrowDown aria-hidden size={16} />
              </BotaoIcone>
            </li>
          )
        })}
      </ul>
      <Botao variante="secundario" onClick={aoSeparar}>
        Separar por assunto
      </Botao>
    </div>
  )
}
