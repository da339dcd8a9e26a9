/*
 * Sets, for each event collection, who reads it, who writes to it, which fields are hidden and
 * which indexes it has. Every entry but 'eventos_fotos' goes through one helper that keeps the
 * collection's read rule and refuses writes.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { veValores } from '@/eventos/acesso'
import { type Ator, atorPode, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import { OPERACAO } from '@/sessao/permissoes/conjuntos'
import { CAMPOS_DA_FOTO_EM_LISTA } from './tipos'

/**
 * The spread comes first so that the refusal wins over any 'escreve' in the read rule.
 */
const doServidor = (colecao: Parameters<typeof leituraDe>[0]) => ({ ...leituraDe(colecao), escreve: () => false })

/**
 * A new money field on a presence has to join this list, or 'ocultos' will not cover it.
 */
const DINHEIRO_DA_PRESENCA = [
  ...['diariaCentavos', 'diariaAnteriorCentavos', 'diariaAlinhadaDe', 'diariaCorrigidaMotivo'],
  ...['remessaId', 'pagamentoHistorico', 'pagamentoRetornoMotivo'],
]

/**
 * For photos, 'depois' is null on a deletion, so an edit is refused whatever the role. Deleting
 * takes both a role in OPERACAO and the 'excluir' permission.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  // A porta, a coordenação e o pagamento gravam por funções do servidor: ninguém troca a presença de outro.
  eventos_presencas: {
    ...doServidor('eventos_presencas'),
    // An empty list hides nothing; whoever may not see values loses all seven fields.
    ocultos: quem => (veValores(quem) ? [] : DINHEIRO_DA_PRESENCA),
    indices: [['data'], ['eventoId'], ['prestadorId', 'data'], ['localId', 'data'], ['funcao']],
  },
  eventos_fotos: {
    ...leituraDe('eventos_fotos'),
    // Uma foto é prova: ninguém a troca, e só se apaga a que foi tirada por engano.
    escreve: (quem, { depois }) => depois === null && temPapel(quem, ...OPERACAO) && atorPode(quem, 'excluir'),
    indices: [['eventoId'], ['data'], ['prestadorId']],
  },
  eventos_fotos_em_lista: {
    ...doServidor('eventos_fotos_em_lista'),
    copiaDe: { colecao: 'eventos_fotos', campos: CAMPOS_DA_FOTO_EM_LISTA },
    indices: [['data']],
  },
  eventos_ocorrencias: { ...doServidor('eventos_ocorrencias'), indices: [['eventoId']] },
  eventos_tentativas: { ...doServidor('eventos_tentativas'), indices: [['eventoData'], ['eventoId'], ['prestadorId']] },
  eventos_trocas: { ...doServidor('eventos_trocas'), indices: [['eventoId'], ['data']] },
  eventos_fechamentos: { ...doServidor('eventos_fechamentos'), indices: [['eventoId']] },
  eventos_fechamento_versoes: { ...doServidor('eventos_fechamento_versoes'), indices: [['eventoId']] },
  eventos_fechamento_fotos: { ...doServidor('eventos_fechamento_fotos'), indices: [['eventoId']] },
  eventos_rotas_execucoes: { ...doServidor('eventos_rotas_execucoes'), indices: [['data'], ['rotaId']] },
  eventos_rota_fotos: { ...doServidor('eventos_rota_fotos'), indices: [['execucaoId']] },
  eventos_remessas: { ...doServidor('eventos_remessas'), indices: [['data'], ['eventoId'], ['nsa'], ['status']] },
  eventos_remessas_arquivos: doServidor('eventos_remessas_arquivos'),
  eventos_faturas: { ...doServidor('eventos_faturas'), indices: [['dataEmissao'], ['clienteId'], ['eventoIds[]']] },
}
