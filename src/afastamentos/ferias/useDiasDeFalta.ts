import { onde } from '@nuvem/cliente/banco'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { useTemServidor } from '@/data/offline/useTemServidor'
import { diasDeFalta } from '@/escalas/jornada/ausenciasPorDia'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ocorrencia } from '../tipos'

/** As faltas que tiram dias de férias, em qualquer posto. Só valem vindas do servidor: a cópia do aparelho pode não as ter. */
export function useDiasDeFalta(pessoas: readonly string[]) {
  const delas = onde('funcionarioId', 'in', [...pessoas])
  const { data, carregando, erro, semAcesso } = useColecaoConferida<Ocorrencia>(
    'ocorrencias_do_ponto',
    delas,
    onde('status', '==', 'Falta'),
  )
  return {
    carregando,
    semRede: !useTemServidor() && carregando,
    erro: semAcesso ?? (erro && mensagemDeErro(erro, 'ler as faltas')),
    de: (id: string) => diasDeFalta(data.filter(({ funcionarioId }) => funcionarioId === id)),
  }
}
