/*
 * Shows a button with the saved views and a floating panel to apply, delete or save one. The views
 * and what happens to them belong to the caller; only the open state and the name being typed live
 * here. Applying a view closes the panel, while saving and deleting leave it open so that the list
 * can be seen to change. While it is open, a listener on the document closes it with Escape.
 */
import { Bookmark, Trash2 } from 'lucide-react'
import { type FormEvent, useEffect, useEffectEvent, useRef, useState } from 'react'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaFlutuante } from '@/data/ui/janelas/ListaFlutuante'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import type { VisaoDaCentral } from './useVisoes'

interface Props {
  visoes: readonly VisaoDaCentral[]
  aoAplicar: (visao: VisaoDaCentral) => void
  /**
   * Returns whether the view was saved, which decides if the typed name is cleared.
   */
  aoSalvar: (nome: string) => boolean
  aoApagar: (nome: string) => void
}

export function MenuDasVisoes({ visoes, aoAplicar, aoSalvar, aoApagar }: Props) {
  // Serves as the anchor of the floating panel and as the place where focus returns.
  const botao = useRef<HTMLButtonElement>(null)
  const [aberto, setAberto] = useState(false)
  const [nome, setNome] = useState('')

  // Gives focus back to the button, since the element that had it disappears with the panel. A
  // press outside does not come through here: it only closes, so as not to pull focus away from
  // where the person pressed.
  function fechar() {
    setAberto(false)
    botao.current?.focus()
  }
  function salvar(evento: FormEvent) {
    // Without this the browser would submit the form and reload the page.
    evento.preventDefault()
    // A name that was not accepted stays in the field, so the person can correct it without typing
    // it again.
    if (aoSalvar(nome.trim())) setNome('')
  }
  // As an effect event it calls the `fechar` of the latest render without being a dependency, so
  // the listener is not replaced at each key typed in the name.
  const aoTeclar = useEffectEvent((evento: KeyboardEvent) => {
    if (evento.key === 'Escape') fechar()
  })
  // No documento: a visão apagada leva consigo o botão que tinha o foco.
  useEffect(() => {
    // Listens only while the panel is open; closing or unmounting runs the cleanup below.
    if (!aberto) return
    const ouvir = (evento: KeyboardEvent) => aoTeclar(evento)
    document.addEventListener('keydown', ouvir)
    // Must remove the same function that was added, which is why `ouvir` is held in a constant.
    return () => document.removeEventListener('keydown', ouvir)
  }, [aberto])

  return (
    <>
      <Botao
        ref={botao}
        variante="secundario"
        icone={<Bookmark aria-hidden className="size-4" />}
        aria-expanded={aberto}
        onClick={() => setAberto(!aberto)}
      >
        Minhas visões{visoes.length > 0 && ` (${visoes.length})`}
      </Botao>
      {aberto && (
        <ListaFlutuante ancora={botao} larguraMinima={340} aoApertarFora={() => setAberto(false)}>
          <form onSubmit={salvar} className="flex min-h-0 flex-col gap-2 p-3">
            {visoes.length === 0 && (
              <p className="text-slate-600">Nenhuma visão salva ainda. Monte os filtros e salve com um nome.</p>
            )}
            <ul className="overflow-y-auto empty:hidden">
              {visoes.map(visao => (
                <li key={visao.nome} className="flex items-center gap-1">
                  <button
                    type="button"
                    className="min-w-0 flex-1 truncate rounded-md px-2 py-2 text-left hover:bg-slate-100"
                    onClick={() => {
                      // The view is handed over before the panel closes; both state changes belong
                      // to the same click.
                      aoAplicar(visao)
                      fechar()
                    }}
                  >
                    {visao.nome}
                  </button>
                  <BotaoIcone title={`Apagar a visão ${visao.nome}`} onClick={() => aoApagar(visao.nome)}>
                    <Trash2 aria-hidden className="size-4" />
                  </BotaoIcone>
                </li>
              ))}
            </ul>
            <div className="flex gap-2">
              <CampoTexto
                autoFocus
                name="nomeDaVisao"
                aria-label="Nome desta visão"
                autoComplete="off"
                placeholder='Nome — ex.: "Vencidas do shopping"'
                value={nome}
                aoMudar={setNome}
              />
              <Botao type="submit" variante="secundario">
                Salvar
              </Botao>
            </div>
            <p className="text-xs text-slate-600">Fica guardada neste navegador, só para você.</p>
          </form>
        </ListaFlutuante>
      )}
    </>
  )
}
