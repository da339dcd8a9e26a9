import { useCallback, useEffect, useState } from 'react'
import { mensagemDeErro } from '../../shell/erros/frases'
import { prazosDoDp } from './prazosDoDp'
import type { RespostaDosPrazos } from './tiposDePrazo'

interface Estado {
  resposta: RespostaDosPrazos | null
  erro: string
  conferindo: boolean
}

/** Pergunta ao servidor ao abrir e quando a pessoa pede; a lista que já chegou fica à vista enquanto isso. */
export function usePrazosDoDp() {
  const [estado, setEstado] = useState<Estado>({ resposta: null, erro: '', conferindo: true })

  const conferir = useCallback(async () => {
    setEstado(atual => ({ ...atual, conferindo: true }))
    try {
      const resposta = await prazosDoDp()
      // Sem o resumo a conta não rodou: mostrar "nenhum prazo" seria mentira.
      if (!resposta?.resumo) throw new Error('A resposta dos prazos veio incompleta. Tente de novo.')
      setEstado({ resposta, erro: '', conferindo: false })
    } catch (falha) {
      const erro = mensagemDeErro(falha, 'conferir os prazos')
      setEstado(atual => ({ ...atual, erro, conferindo: false }))
    }
  }, [])

  useEffect(() => void conferir(), [conferir])
  return { ...estado, conferir }
}
