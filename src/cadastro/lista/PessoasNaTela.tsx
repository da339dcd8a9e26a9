/*
 * Draws people already filtered and ordered, as cards or as lines, through one long-list
 * component. The layout picks the drawing, the grid classes and the item height from a single
 * table, and a small wrapper around each person decides when the attendance data is handed over.
 * `memo` compares props by identity, so it helps only while the caller keeps the same arrays, set
 * and actions between renders.
 */
import { memo, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import type { FontesLidas } from '@/ponto/frequencia/useFrequencia'
import { type AcoesDaLista, CartaoDaPessoa, LinhaDaPessoa, type PropsDaPessoa } from './CartaoDaPessoa'
import type { EstadoDaLista } from './estadoDaLista'
import { DesenhosDosIcones } from './icones'
import type { PessoaDaLista } from './pessoasDaLista'

const DISPOSICOES = {
  cartoes: {
    Desenho: CartaoDaPessoa,
    className: 'grid items-stretch gap-3 pb-3 md:grid-cols-2 2xl:grid-cols-3',
    alturaDoItem: 81,
  },
  linhas: { Desenho: LinhaDaPessoa, className: undefined, alturaDoItem: 49 },
} as const

/** Quem só passa pela tela entre duas teclas não chega a pedir as suas batidas. */
function Pessoa({
  Desenho,
  digitando,
  ...props
}: PropsDaPessoa & { Desenho: typeof CartaoDaPessoa; digitando: boolean }) {
  // True from the start for whoever is mounted while nobody types. It does not go back to false,
  // so a person who already has the data keeps it when typing resumes.
  const [ficou, setFicou] = useState(!digitando)
  // Setting state during render makes React redo this component at once, before its children; the
  // `!ficou` test keeps that from looping.
  if (!digitando && !ficou) setFicou(true)
  return <Desenho {...props} frequencias={props.frequencias && (ficou ? props.frequencias : undefined)} />
}

interface PropsDaLista {
  pessoas: readonly PessoaDaLista[]
  disposicao: EstadoDaLista['disposicao']
  selecao: ReadonlySet<string>
  /**
   * Compared with each person's id, so at most the person with that id is drawn as busy.
   */
  concluindo: string
  digitando: boolean
  hoje: Dia
  frequencias: FontesLidas
  comEmpresa: boolean
  acoes: AcoesDaLista
}

/** À parte da página: uma tecla na busca não passa por aqui até haver outra lista para mostrar. */
export const PessoasNaTela = memo(function PessoasNaTela(props: PropsDaLista) {
  const { pessoas, disposicao, selecao, concluindo, digitando, hoje, frequencias, comEmpresa, acoes } = props
  // The layout is also the list's `key`: switching mounts a new list, and nothing kept for the
  // other item height survives.
  const { Desenho, className, alturaDoItem } = DISPOSICOES[disposicao]
  return (
    <>
      <DesenhosDosIcones />
      <ListaLonga
        key={disposicao}
        itens={pessoas}
        idDe={({ id }) => id}
        className={className}
        alturaDoItem={alturaDoItem}
        porBloco={6}
        digitando={digitando}
      >
        {pessoa => (
          <Pessoa
            Desenho={Desenho}
            digitando={digitando}
            pessoa={pessoa}
            hoje={hoje}
            frequencias={frequencias}
            marcada={selecao.has(pessoa.id)}
            ocupada={concluindo === pessoa.id}
            comEmpresa={comEmpresa}
            acoes={acoes}
          />
        )}
      </ListaLonga>
    </>
  )
})
