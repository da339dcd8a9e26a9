/*
 * A search field that offers matching items while its list is open. The text belongs to the parent
 * and comes back through valor; what is kept here is whether the list is open. Typing opens the
 * list and reports the text, and sugestoesDaBusca then picks the suggestions that CampoComLista
 * shows.
 */
import { Search, X } from 'lucide-react'
import { useMemo, useState } from 'react'
import { juntarClasses } from '../../texto/basico'
import { comoCampo } from '../formulario/CampoForm'
import type { PropsDoControle } from '../formulario/controle'
import { BotaoIcone } from '../pagina/Botao'
import { sugestoesDaBusca } from './busca'
import { CampoComLista, type Sugestao } from './CampoComLista'

interface PropsDaBusca<T extends Sugestao> extends PropsDoControle {
  valor: string
  aoMudar: (texto: string) => void
  itens: readonly T[]
  /**
   * Without it, choosing an item writes its nome into the field through aoMudar.
   */
  aoEscolher?: (item: T) => void
  placeholder?: string
  rotulo?: string
  teto?: number
  className?: string
  /** O que acontece ao escolher, à direita da sugestão. */
  rotuloDaAcao?: (item: T) => string
  /**
   * When given, the magnifying glass is not drawn, so the class need not leave room for it.
   */
  classeDoCampo?: string
}

export function BuscaComSugestoes<T extends Sugestao>({
  valor,
  aoMudar,
  itens,
  aoEscolher,
  placeholder = 'Buscar pelo nome…',
  rotulo = 'Buscar',
  teto = 8,
  className,
  rotuloDaAcao,
  classeDoCampo,
  ...resto
}: PropsDaBusca<T>) {
  const [aberta, setAberta] = useState(false)
  // A closed list gets an empty array without searching, so changes to itens cost nothing until it
  // opens.
  const sugestoes = useMemo(
    () =>
      aberta ? sugestoesDaBusca(itens, valor, item => item.nome, teto, { extraDe: item => item.detalhe ?? '' }) : [],
    [aberta, itens, valor, teto],
  )

  // The spread of resto comes first, so the props written after it win over any of the same name.
  return (
    <CampoComLista
      {...resto}
      texto={valor}
      aoDigitar={texto => {
        setAberta(true)
        aoMudar(texto)
      }}
      aberta={aberta}
      aoAbrir={() => setAberta(true)}
      aoFechar={() => setAberta(false)}
      sugestoes={sugestoes}
      aoEscolher={item => (aoEscolher ? aoEscolher(item) : aoMudar(item.nome))}
      acaoDe={rotuloDaAcao}
      rotulo={rotulo}
      placeholder={placeholder}
      className={juntarClasses('min-w-48 flex-1', className)}
      classeDoCampo={classeDoCampo}
    >
      {focar => (
        <>
          {!classeDoCampo && (
            <Search
              aria-hidden
              size={16}
              className="pointer-events-none absolute inset-y-0 left-3 my-auto text-slate-400"
            />
          )}
          {valor && (
            <BotaoIcone
              title="Limpar a busca"
              onClick={() => {
                // Once valor is empty this button is no longer drawn, so the focus is handed to
                // the field.
                aoMudar('')
                focar()
              }}
              className="absolute inset-y-0 right-0"
            >
              <X aria-hidden size={16} />
            </BotaoIcone>
          )}
        </>
      )}
    </CampoComLista>
  )
}
comoCampo(BuscaComSugestoes)
