import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'

const doServidor = (colecao: Parameters<typeof leituraDe>[0]) => ({ ...leituraDe(colecao), escreve: () => false })

export const acesso: TabelaDeAcesso<Ator> = {
  rondas: doServidor('rondas'),
  rondas_execucoes: doServidor('rondas_execucoes'),
  rondas_fotos: doServidor('rondas_fotos'),
  rondas_alteracoes: doServidor('rondas_alteracoes'),
  rondas_justificativas: doServidor('rondas_justificativas'),
  rondas_equipe: doServidor('rondas_equipe'),
  rondas_resumos: doServidor('rondas_resumos'),

  escoltas: doServidor('escoltas'),
  escoltas_eventos: doServidor('escoltas_eventos'),
  escoltas_alertas: doServidor('escoltas_alertas'),

  mensagens: doServidor('mensagens'),
}
