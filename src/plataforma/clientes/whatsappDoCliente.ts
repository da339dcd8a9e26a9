import type { StatusDaConexao } from '@/comunicacao/contratos'
import type { Tom } from '@/data/ui/avisos/Selo'

/** O número que a Meta empresta a quem ainda não tem o seu. */
const NUMERO_DE_TESTE = /^\+?1[\s(]*555/

interface EstadoDoWhatsapp {
  texto: string
  tom: Tom
  dica: string
  /** Como o menu de ações o diz. */
  emPalavras: string
}

export function estadoDoWhatsapp(
  status: Pick<StatusDaConexao, 'conectado' | 'numeroExibicao'> | undefined,
): EstadoDoWhatsapp {
  if (!status?.conectado) return { texto: 'Desligado', tom: 'neutro', dica: '', emPalavras: 'Ainda não conectado' }
  const { numeroExibicao } = status
  return NUMERO_DE_TESTE.test(numeroExibicao)
    ? {
        texto: 'Teste',
        tom: 'atencao',
        dica: 'Número de TESTE da Meta: recebe e responde na janela de 24h, mas não inicia conversa no Brasil.',
        emPalavras: 'Conectado com um número de teste',
      }
    : { texto: 'Ligado', tom: 'ok', dica: numeroExibicao, emPalavras: `Conectado: ${numeroExibicao}` }
}
