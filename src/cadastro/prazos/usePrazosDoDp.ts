import { useCallback, useEffect, useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { useAmbiente } from '@/data/leituras/ganchos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { carregarPrazosDoDp } from './carregarPrazosDoDp'
import type { RespostaDosPrazos } from './tiposDePrazo'

interface Estado {
  resposta: RespostaDosPrazos | null
  erro: string
  conferindo: boolean
}

/** Na parede ninguém aperta "conferir de novo". */
const TENTAR_DE_NOVO_MS = 60_000

const ESPERANDO: Estado = { resposta: null, erro: '', conferindo: true }

/**
 * Pergunta ao servidor ao abrir e quando a pessoa pede; a lista que já chegou fica à vista enquanto isso. A quem só mostra
 * os prazos de um dia serve a resposta de há pouco, e pergunta-se outra vez quando o dia vira.
 */
export function usePrazosDoDp(doDia?: Dia) {
  const ambiente = useAmbiente()
  const { user } = useAuth()
  const quem = user && ambiente ? `${ambiente}/${user.uid}/${doDia ?? ''}` : ''
  const [{ de, ...estado }, setEstado] = useState({ ...ESPERANDO, de: quem })

  const conferir = useCallback(async () => {
    if (!quem) return
    const mudar = (mudanca: Partial<Estado>) =>
      setEstado(atual => (atual.de === quem ? { ...atual, ...mudanca } : atual))
    mudar({ conferindo: true })
    try {
      mudar({ resposta: await carregarPrazosDoDp(quem, { deNovo: !doDia }), erro: '', conferindo: false })
    } catch (falha) {
      mudar({ erro: mensagemDeErro(falha, 'conferir os prazos'), conferindo: false })
    }
  }, [quem, doDia])

  useEffect(() => {
    setEstado({ ...ESPERANDO, de: quem })
    void conferir()
  }, [quem, conferir])
  const falhou = !!doDia && !!estado.erro && !estado.conferindo
  useEffect(() => {
    if (!falhou) return
    const relogio = setInterval(conferir, TENTAR_DE_NOVO_MS)
    return () => clearInterval(relogio)
  }, [falhou, conferir])
  // Os prazos de outro ambiente, ou de outra pessoa, não ficam à vista nem um instante.
  return { ...(de === quem ? estado : ESPERANDO), conferir }
}
