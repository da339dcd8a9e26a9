/*
 * Search field that suggests stock items as the user types and hands the chosen one to the parent.
 * The typed text and whether the list is open live here; the choice itself does not, since
 * aoEscolher passes it up. acharItens supplies the suggestions, desenhar renders each one, and
 * CampoComLista reports typing, opening, closing and choosing.
 */
import { type ReactNode, useMemo, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { CampoComLista } from '@/data/ui/listas/CampoComLista'
import { quantosPorExtenso } from '../saldos/quantidades'
import { saldoDoItem } from '../saldos/saldo'
import { rotuloDaCategoria } from '../saldos/vocabulario'
import type { ItemDoAlmoxarifado, SaldoDoAlmoxarifado } from '../tiposDoMaterial'
import { acharItens, partesDoNome } from './acharItens'
import { MiniaturaDoItem } from './MiniaturaDoItem'
import { QuantidadeComUnidade } from './saldoNaTela'

interface Props {
  itens: readonly ItemDoAlmoxarifado[]
  /** Sem eles, não se diz quanto há: quem vai contar não o pode saber. */
  saldos?: ReadonlyMap<string, SaldoDoAlmoxarifado>
  /** De que almoxarifado é a quantidade que se mostra. */
  localId?: string
  aoEscolher: (item: ItemDoAlmoxarifado) => void
  placeholder?: string
  className?: string
  /** Ao lado do campo. */
  acessorio?: ReactNode
  soAtivos?: boolean
}

export const detalheDoItem = ({ codigo, categoria, grade }: ItemDoAlmoxarifado): string => {
  // Counts only the sizes that are not blank. A missing grade gives undefined and an empty one
  // gives 0; the filter below removes both, so no "0 tamanhos" appears.
  const tamanhos = grade?.filter(Boolean).length
  return [codigo, rotuloDaCategoria(categoria), tamanhos && quantosPorExtenso(tamanhos, 'tamanho', 'tamanhos')]
    .filter(Boolean)
    .join(' · ')
}

export function BuscaDeItem({
  itens,
  saldos,
  localId,
  aoEscolher,
  placeholder = 'Buscar item pelo nome, código ou código de barras…',
  className,
  acessorio,
  soAtivos = true,
}: Props) {
  const [texto, setTexto] = useState('')
  const [aberta, setAberta] = useState(false)
  // While the list is closed nothing is searched. The memo avoids repeating the search on renders
  // where items, text and options are unchanged, provided the parent passes the same itens array.
  const achados = useMemo(() => (aberta ? acharItens(itens, texto, soAtivos) : []), [aberta, itens, texto, soAtivos])

  const desenhar = (item: ItemDoAlmoxarifado) => {
    // The middle piece is the part shown in bold, so the three pieces must be rendered in this
    // order to spell the name.
    const [antes, achado, depois] = partesDoNome(item.nome, texto)
    // Without saldos this stays undefined and no quantity is rendered. An available quantity of 0
    // is still shown, in the "grave" tone, which is why the check below compares with undefined
    // instead of testing for truth.
    const disponivel = saldos && saldoDoItem(saldos.get(item.id), localId).disponivel
    return (
      <>
        <MiniaturaDoItem item={item} tamanho={32} />
        <span className="min-w-0 flex-1">
          <span className="block truncate">
            {antes}
            <b>{achado}</b>
            {depois}
          </span>
          <span className="block truncate text-xs leading-4 text-slate-600">{detalheDoItem(item)}</span>
        </span>
        {disponivel !== undefined && (
          <QuantidadeComUnidade valor={disponivel} unidade={item.unidade} tom={disponivel > 0 ? 'neutro' : 'grave'} />
        )}
      </>
    )
  }

  return (
    <div data-sem-aviso className={juntarClasses('flex min-w-0 items-center gap-2', className)}>
      <CampoComLista
        className="flex-1"
        classeDoCampo="campo"
        texto={texto}
        aoDigitar={novo => {
          // Typing also opens the list, so the search resumes even if the list was closed while
          // the field kept its text.
          setAberta(true)
          setTexto(novo)
        }}
        aberta={aberta}
        aoAbrir={() => setAberta(true)}
        aoFechar={() => setAberta(false)}
        sugestoes={achados}
        aoEscolher={item => {
          // Clears the text before passing the item on, leaving the field ready for another search
          // instead of showing the chosen name.
          setTexto('')
          aoEscolher(item)
        }}
        desenhar={desenhar}
        vazia={texto.trim() ? `Nenhum item com "${texto.trim()}".` : undefined}
        rotulo="Buscar item"
        placeholder={placeholder}
      />
      {acessorio}
    </div>
  )
}
