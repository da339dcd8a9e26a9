import type { TabelaDeAcesso } from '../../nuvem/comum/acesso'
import { type Ator, leituraDe } from '../shell/permissoes/ator'
import { leColecaoInteira } from '../shell/permissoes/dados'

const registraAusencias = (quem: Ator) => leColecaoInteira('ocorrencias', quem)
const indices = [['funcionarioId', 'data'], ['status', 'funcionarioId'], ['grupoId'], ['postoId', 'data'], ['data']]

export const acesso: TabelaDeAcesso<Ator> = {
  ocorrencias: { ...leituraDe('ocorrencias'), escreve: registraAusencias, indices },
  // Quem registra a falta escreve o motivo junto, ainda que depois não o possa ler.
  ocorrencias_detalhe: { ...leituraDe('ocorrencias_detalhe'), escreve: registraAusencias, indices },
}
