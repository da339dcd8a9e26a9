import type { Dia } from '@/data/calendario/dias'
import type { IdDoMotivo } from './cartas/motivosDaCarta'

/**
 * A carta que a pessoa leva ao posto, na coleção `cartas_apresentacao`; o id é o número dela no livro. Guarda tudo como
 * era no dia: depois de emitida, nada é refeito com os cadastros.
 */
export interface CartaDeApresentacao {
  id: string
  data: Dia
  local: string
  funcionarioId: string
  postoId: string
  clienteId: string
  empresaId: string
  motivo: IdDoMotivo
  motivoOutro: string
  inicio: Dia
  fim: Dia | ''
  horario: string
  escala: string
  observacao: string
  destinatario: { nome: string; posto: string; endereco: string; aosCuidados: string }
  pessoa: {
    nome: string
    funcao: string
    matricula: string
    rg: string
    rgOrgao: string
    /** Como se escreve, ou só com as pontas à vista. */
    cpf: string
    fotoUrl: string
  }
  empresa: { nome: string; cnpj: string; endereco: string; telefone: string; email: string }
  numero: number
  emitidaEmISO: string
  emitidaPor: { uid: string; nome: string }
  situacao: 'emitida' | 'cancelada'
  canceladaEmISO?: string
  canceladaPor?: { uid: string; nome: string }
  motivoCancelamento?: string
  /** O envelope em que ela foi assinar. */
  assinatura?: { envelopeId: string; enviadaEmISO: string; enviadaPor: string }
  /** O último envio ao cliente. */
  envioAoCliente?: { ok: boolean; em: string; paraMascarado: string; porNome: string; erro?: string }
}

/** O que se copia dos cadastros e do formulário, antes de haver número. */
export type RetratoDaCarta = Pick<
  CartaDeApresentacao,
  | 'data'
  | 'local'
  | 'funcionarioId'
  | 'postoId'
  | 'clienteId'
  | 'empresaId'
  | 'motivo'
  | 'motivoOutro'
  | 'inicio'
  | 'fim'
  | 'horario'
  | 'escala'
  | 'observacao'
  | 'destinatario'
  | 'pessoa'
  | 'empresa'
>

/** `cartas_apresentacao_numeracao` / `atual`; não existe antes da primeira carta. */
export interface ContadorDasCartas {
  id: string
  ultimo: number
}
