/*
 * Draws the search box and the six filters above the list of people. It keeps no state: each
 * change goes up through `mudar` as a partial object, which the dialog merges into the current
 * filters.
 */
import { useMemo } from 'react'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import type { Opcoes } from '@/data/ui/listas/opcoes'
import type { PessoasDoWhatsApp } from '../tela/usePessoasDoWhatsApp'
import {
  FILTROS_VAZIOS,
  type FiltrosDasPessoas as Filtros,
  opcoesDosFiltros,
  ROTULOS_DE_QUEM,
} from './pessoasParaConversa'

/**
 * Serves both as the initial state and as what "clear" sends, so clearing also empties the search.
 */
export const SEM_BUSCA_NEM_FILTROS = { busca: '', ...FILTROS_VAZIOS }

interface Props {
  leitura: PessoasDoWhatsApp
  filtros: Filtros & { busca: string }
  mudar: (mudanca: Partial<Filtros & { busca: string }>) => void
  mostrando: number
}

export function FiltrosDasPessoas({ leitura, filtros, mudar, mostrando }: Props) {
  const { conversa, postos, clientes, empresas } = leitura
  // Built from the whole list, not from the filtered one: choosing a post does not remove choices
  // from the other filters.
  const opcoes = useMemo(
    () => opcoesDosFiltros(conversa, postos, clientes, empresas),
    [conversa, postos, clientes, empresas],
  )
  // Ties a select to its field: choosing `p1` under "Posto" sends only `{ posto: 'p1' }`.
  const filtro = (rotulo: string, campo: keyof Filtros, dele: Opcoes) => ({
    rotulo,
    valor: filtros[campo],
    opcoes: dele,
    aoMudar: (valor: string) => mudar({ [campo]: valor }),
  })
  return (
    <FiltrosDaLista
      busca={<CaixaDeBusca valor={filtros.busca} aoMudar={busca => mudar({ busca })} placeholder="Nome ou função" />}
      filtros={[
        filtro('Posto', 'posto', opcoes.postos),
        filtro('Quem', 'quem', ROTULOS_DE_QUEM),
        filtro('Função', 'funcao', opcoes.funcoes),
        filtro('Cliente', 'cliente', opcoes.clientes),
        filtro('Empresa', 'empresa', opcoes.empresas),
        filtro('Situação', 'situacao', opcoes.situacoes),
      ]}
      mostrando={mostrando}
      total={conversa.length}
      nomeDoItem={['pessoa', 'pessoas']}
      aoLimpar={() => mudar(SEM_BUSCA_NEM_FILTROS)}
    />
  )
}
