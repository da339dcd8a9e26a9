import { useCallback, useEffect, useState } from 'react'
import { useAmbiente } from '@/data/leituras/ganchos'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { prazosDoDp } from './prazosDoDp'
import type { RespostaDosPrazos } from './tiposDePrazo'

interface Estado {
  resposta: RespostaDosPrazos | null
  erro: string
  conferindo: boolean
}

const ESPERANDO: Estado = { resposta: null, erro: '', conferindo: true }

/** Pergunta ao servidor ao abrir e quando a pessoa pede; a lista que já chegou fica à vista enquanto isso. */
export function usePrazosDoDp() {
  const ambiente = useAmbiente()
  const [estado, setEstado] = useState<Estado>(ESPERANDO)

  const conferir = useCallback(async () => {
    setEstado(atual => ({ ...atual, conferindo: true }))
    const perguntado = lerOrgIdAtual()
    const mudar: typeof setEstado = novo => lerOrgIdAtual() === perguntado && setEstado(novo)
    try {
      const resposta = await prazosDoDp()
      // Sem o resumo a conta não rodou: mostrar "nenhum prazo" seria mentira.
      if (!resposta?.resumo) throw new Error('A resposta dos prazos veio incompleta. Tente de novo.')
      mudar({ resposta, erro: '', conferindo: false })
    } catch (falha) {
      const erro = mensagemDeErro(falha, 'conferir os prazos')
      mudar(atual => ({ ...atual, erro, conferindo: false }))
    }
  }, [])

  useEffect(() => {
    // Os prazos de outro ambiente não ficam à vista nem um instante.
    setEstado(ESPERANDO)
    if (ambiente) void conferir()
  }, [ambiente, conferir])
  return { ...estado, conferir }
}
