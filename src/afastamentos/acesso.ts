import type { MudancaDeDocumento, TabelaDeAcesso } from '@nuvem/comum/acesso'
import { mudou } from '@nuvem/comum/mudanca'
import { type Ator, atorPode, atorPodeMudar, leituraDe } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

const registraAusencias = (quem: Ator, mudanca: MudancaDeDocumento) =>
  leColecaoInteira('ocorrencias', quem) && atorPodeMudar(quem, mudanca)

function respeitaAAgenda(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  if (antes && depois && mudou(mudanca, 'aprovacao')) return atorPode(quem, 'escalaAprovarFalta')
  const daAgenda = antes?.origem === 'agenda' || depois?.origem === 'agenda'
  return !daAgenda || atorPode(quem, 'escalaMarcarFalta')
}

const leFichas = (quem: Ator) => leColecaoInteira('funcionarios', quem)
const indices = [['funcionarioId', 'data'], ['status', 'funcionarioId'], ['grupoId'], ['postoId', 'data'], ['data']]

export const acesso: TabelaDeAcesso<Ator> = {
  ocorrencias: {
    ...leituraDe('ocorrencias'),
    escreve: (quem, mudanca) => registraAusencias(quem, mudanca) && respeitaAAgenda(quem, mudanca),
    indices,
  },
  // Quem registra a falta escreve o motivo junto, ainda que depois não o possa ler.
  ocorrencias_detalhe: { ...leituraDe('ocorrencias_detalhe'), escreve: registraAusencias, indices },
  ferias: {
    ...leituraDe('ferias'),
    // A equipe toda vê quem está de férias; o recibo, só quem pode ver salários e a própria pessoa.
    ocultos: quem => (leFichas(quem) || quem.tipo === 'portal' ? [] : ['valores']),
    escreve: (quem, mudanca) => leFichas(quem) && mudanca.depois !== null && atorPodeMudar(quem, mudanca),
    indices: [['funcionarioId'], ['inicio'], ['fim']],
  },
  decimos_fechados: { ...leituraDe('decimos_fechados'), escreve: () => false, indices: [['ano']] },
}
