import { useEffect, useMemo, useState } from 'react'
import { type PropsDaSelecao, SelecaoComBusca } from '../ui/formulario/Selecao'

type Tabela = 'municipios' | 'bancos'

interface Props extends Omit<PropsDaSelecao, 'children' | 'onChange' | 'value'> {
  tabela: Tabela
  valor: string | undefined
  aoMudar: (codigo: string) => void
}

/** Um código de uma tabela oficial, escolhido pelo nome. As tabelas só são baixadas quando um campo destes aparece. */
export function SelecaoDaTabela({ tabela, valor = '', aoMudar, ...resto }: Props) {
  const [itens, setItens] = useState<readonly { codigo: string; texto: string }[]>([])
  useEffect(() => {
    let aberta = true
    import('./oficiais').then(
      tabelas => aberta && setItens(tabelas[tabela]),
      erro => console.warn(`[tabelas] ${tabela} não carregou; o código guardado continua à vista`, erro),
    )
    return () => {
      aberta = false
    }
  }, [tabela])

  const opcoes = useMemo(() => {
    const conhecido = !valor || itens.some(({ codigo }) => codigo === valor)
    return [...(conhecido ? [] : [valor]), ...itens.map(({ codigo, texto }) => ({ id: codigo, nome: texto }))]
  }, [itens, valor])

  return <SelecaoComBusca {...resto} buscar value={valor} aoEscolher={aoMudar} vazio="Selecione…" opcoes={opcoes} />
}
