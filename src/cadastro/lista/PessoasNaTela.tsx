import { memo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import type { FontesLidas } from '@/ponto/frequencia/useFrequencia'
import { type AcoesDaLista, CartaoDaPessoa, LinhaDaPessoa } from './CartaoDaPessoa'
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
}

interface PropsDaLista {
  pessoas: readonly PessoaDaLista[]
  disposicao: EstadoDaLista['disposicao']
  selecao: ReadonlySet<string>
  concluindo: string
  hoje: Dia
  frequencias: FontesLidas
  comEmpresa: boolean
  acoes: AcoesDaLista
}

/** À parte da página: uma tecla na busca não passa por aqui até haver outra lista para mostrar. */
export const PessoasNaTela = memo(function PessoasNaTela(props: PropsDaLista) {
  const { pessoas, disposicao, selecao, concluindo, hoje, frequencias, comEmpresa, acoes } = props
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
      >
        {pessoa => (
          <Desenho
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
