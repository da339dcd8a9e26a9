import { useEffect, useState } from 'react'
import { buscarTabela, type TabelaCid10 } from '@/data/tabelas/carregadas'

const MINIMO_DE_CODIGOS = 14_000
const SEM_CONTEUDO = 204

export const SEM_A_CID10 = 'a tabela CID-10 não foi carregada neste servidor'

async function baixar(): Promise<TabelaCid10> {
  const resposta = await buscarTabela('cid10')
  if (resposta.status === SEM_CONTEUDO) throw new Error(SEM_A_CID10)
  if (!resposta.ok) throw new Error(`a tabela CID-10 não carregou (${resposta.status})`)
  const tabela: TabelaCid10 | null = await resposta.json().catch(() => null)
  if (!Array.isArray(tabela?.codigos) || tabela.codigos.length < MINIMO_DE_CODIGOS || !Array.isArray(tabela.capitulos))
    throw new Error('a tabela CID-10 veio incompleta')
  return tabela
}

let pedida: Promise<TabelaCid10> | undefined

/** Baixa uma vez só; depois de uma falha, a chamada seguinte tenta de novo. */
export function carregarTabelaCid10(): Promise<TabelaCid10> {
  pedida ??= baixar().catch(erro => {
    pedida = undefined
    throw erro instanceof TypeError ? new Error('a tabela CID-10 não carregou (sem conexão)') : erro
  })
  return pedida
}

/** Sem `tabela` e sem `erro`, ainda está vindo. O `erro` é meia frase, em minúscula e sem ponto. */
export function useTabelaCid10() {
  const [{ tabela, erro }, setLida] = useState<{ tabela?: TabelaCid10; erro?: string }>({})
  useEffect(() => {
    if (tabela || erro) return
    carregarTabelaCid10().then(
      lida => setLida({ tabela: lida }),
      (falha: Error) => setLida({ erro: falha.message }),
    )
  }, [tabela, erro])
  return { tabela, erro, tentarDeNovo: () => setLida({}) }
}
