/*
 * Builds the example chamados of the demonstration from postos and clients that other parts have
 * already generated. Each entry of CASOS goes either to the client of the demonstration login or,
 * with doOutro, to a different one, so that the data shows more than one owner. Days are counted
 * back from hoje, which keeps the examples recent whenever they are generated.
 */
import { Instante } from '@nuvem/comum/valores'
import type { Cliente } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { instanteNoFuso } from '@/data/calendario/fuso'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { Posto } from '@/escalas/tipos'
import type { Chamado } from './chamado'

type Caso = Pick<Chamado, 'titulo' | 'descricao' | 'status' | 'resposta'> & {
  /**
   * Whole days before hoje; creation and last update both get the resulting instant.
   */
  diasAtras: number
  doOutro?: true
  /** Sem ele, o primeiro posto do cliente. */
  posto?: string
}

/** Só o primeiro espera pela operação. */
const CASOS: readonly Caso[] = [
  {
    titulo: 'O portão da garagem não fecha',
    descricao: 'Desde ontem à noite ele para no meio do caminho. A portaria está fechando com a mão.',
    status: 'Aberto',
    diasAtras: 1,
    posto: 'Estacionamento',
  },
  {
    titulo: 'Nota e boleto do mês',
    descricao: 'O financeiro mudou de e-mail. Podem mandar a nota e o boleto para o novo?',
    status: 'Concluído',
    resposta: 'Enviados para o endereço novo, que já ficou no cadastro.',
    diasAtras: 6,
  },
  {
    titulo: 'Trocar o vigilante da noite de lugar',
    descricao: 'Com a obra, a entrada passou para a rua de trás.',
    status: 'Concluído',
    resposta: 'Feito desde segunda, com as rondas novas.',
    diasAtras: 9,
    posto: 'Portaria de Serviço',
  },
  {
    titulo: 'Lâmpada queimada na guarita',
    descricao: 'A guarita está às escuras depois das 19h.',
    status: 'Concluído',
    resposta: 'Trocada na mesma tarde.',
    diasAtras: 4,
    doOutro: true,
  },
  {
    titulo: 'Lista de quem trabalha no fim de semana',
    descricao: 'Precisamos dos nomes para liberar o acesso no sábado.',
    status: 'Concluído',
    resposta: 'Enviada por e-mail.',
    diasAtras: 40,
    doOutro: true,
  },
]

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  // Postos without a client are dropped, because a chamado takes its clienteId from its posto.
  const postos = acervo<Posto>('postos').filter(({ clienteId }) => clienteId)
  const quemEntra = acervo<Cliente>('clientes').find(({ nome }) => nome.startsWith(QUEM_ENTRA.cliente.nome))
  // If no client name matches, quemEntra is undefined and equals no clienteId left by the filter,
  // so the first posto is used.
  const doCliente = postos.find(({ clienteId }) => clienteId === quemEntra?.id) ?? postos[0]!
  // Relies on the data having postos of at least two clients.
  const alheio = postos.find(({ clienteId }) => clienteId !== doCliente.clienteId)!
  return CASOS.map(({ diasAtras, doOutro, posto, ...caso }, i) => {
    // A case that names no posto, or one this client does not have, finds nothing here and falls
    // back to doCliente on the next line.
    const citado = postos.find(({ clienteId, nome }) => clienteId === doCliente.clienteId && nome === posto)
    const { id: postoId, clienteId } = doOutro ? alheio : (citado ?? doCliente)
    // The ISO day is split into numbers to build a local time. The first case lands one day back
    // at 9, the second six days back at 10, and so on up to 13 for the fifth.
    const [ano, mes, dia] = somarDias(hoje, -diasAtras).split('-').map(Number) as [number, number, number]
    const em = Instante.deData(instanteNoFuso(ano, mes, dia, 9 + i))
    // Only the fields left in caso are spread: diasAtras, doOutro and posto were taken out above
    // and do not reach the document.
    return documento('chamados', {
      id: `chamado-${i + 1}`,
      ...caso,
      postoId,
      clienteId,
      abertoPorNome: doOutro ? 'Administração' : QUEM_ENTRA.cliente.nome,
      ...(caso.status !== 'Aberto' && { atendidoPorNome: QUEM_ENTRA.operacoes.nome }),
      criadoEm: em,
      atualizadoEm: em,
      demo: true,
    })
  })
}

/**
 * gerar reads clientes and postos from the acervo, so the parts that supply them have to come
 * first.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'escalas'], gerar }
