import { useCallback, useState } from 'react'
import { useLeitura } from '@/data/leituras/useLeitura'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { statusDaConexao } from '../chamadas'

/** Como está o número oficial deste ambiente; sem ambiente, não pergunta nada. */
export function useConexaoWhatsApp(orgId: string) {
  const [vez, setVez] = useState(0)
  const { atual, anterior } = useLeitura(orgId ? `${orgId}/${vez}` : null, () =>
    statusDaConexao({ orgId, acao: 'status' }),
  )
  const recarregar = useCallback(() => setVez(n => n + 1), [])
  // Enquanto se pergunta de novo, vale o que se sabia deste mesmo ambiente.
  const lido = atual ?? (anterior?.chave.startsWith(`${orgId}/`) ? anterior : undefined)
  return {
    status: lido?.valor ?? null,
    carregando: orgId !== '' && !atual,
    erro: atual?.erro ? mensagemDeErro(atual.erro, 'ler o estado da conexão') : '',
    recarregar,
  }
}
