import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, leituraDe } from '@/sessao/permissoes/ator'
import { excluiExecucao } from './acompanhar/regrasDeGravacao'
import { assinaRonda, escreveRonda } from './programar/regrasDeGravacao'

const doServidor = (colecao: Parameters<typeof leituraDe>[0]) => ({ ...leituraDe(colecao), escreve: () => false })

export const acesso: TabelaDeAcesso<Ator> = {
  rondas: {
    ...leituraDe('rondas'),
    escreve: escreveRonda,
    assina: assinaRonda,
    // A ronda continua a valer para os outros que a fazem, e o que se provou ao cliente também fica.
    esvazia: [
      ...['funcionarioId', 'funcionarioNome', 'guardas.funcionarioId', 'guardas.nome'],
      ...['inicioAutomatico.funcionarioId', 'inicioAutomatico.funcionarioNome'],
    ],
  },
  rondas_execucoes: {
    ...leituraDe('rondas_execucoes'),
    escreve: excluiExecucao,
    esvazia: ['funcionarioId', 'funcionarioNome', 'rubricaDataUrl'],
    indices: [['data'], ['rondaId', 'data'], ['visivelA[]', 'data'], ['clienteId', 'data'], ['status']],
  },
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
