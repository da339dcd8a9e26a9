/*
 * Wraps the searchable select for the official tables. Items arrive later through
 * `useItensDaTabela`, are reshaped into options, and the chosen code goes back through `aoMudar`.
 */
import { useMemo } from 'react'
import { comoCampo } from '../ui/formulario/CampoForm'
import { type PropsDaSelecao, SelecaoComBusca } from '../ui/formulario/Selecao'
import { type TabelaOficial, useItensDaTabela } from './useItensDaTabela'

interface Props extends Omit<PropsDaSelecao, 'children' | 'onChange' | 'value'> {
  tabela: TabelaOficial
  valor: string | undefined
  aoMudar: (codigo: string) => void
}

/** Um código de uma tabela oficial, escolhido pelo nome. */
export const SelecaoDaTabela = comoCampo(function SelecaoDaTabela({ tabela, valor = '', aoMudar, ...resto }: Props) {
  const itens = useItensDaTabela(tabela)
  const opcoes = useMemo(() => {
    // While the list is empty, or if it lacks the stored code, that code becomes an option itself,
    // so the field still shows it.
    const conhecido = !valor || itens.some(({ codigo }) => codigo === valor)
    return [...(conhecido ? [] : [valor]), ...itens.map(({ codigo, texto }) => ({ id: codigo, nome: texto }))]
  }, [itens, valor])

  return <SelecaoComBusca {...resto} buscar value={valor} aoEscolher={aoMudar} vazio="Selecione…" opcoes={opcoes} />
})
