/**
 * Describes the notices that are not yet sent automatically, as plain data for display: who
 * receives each one, what it says and, where needed, a caution or leave to go out at any hour.
 */
export interface AvisoAutomatico {
  tipo: string
  titulo: string
  publico: 'colaborador' | 'prestador' | 'cliente'
  explicacao: string
  cuidado?: string
  /** Sai a qualquer hora. */
  furaSilencio?: boolean
}

/**
 * The keys are plain strings, so the compiler will not ask for a label when `publico` gains a
 * value; it has to be added here by hand.
 */
export const ROTULOS_DO_PUBLICO: Readonly<Record<string, string>> = {
  colaborador: 'Colaborador',
  prestador: 'Prestador',
  cliente: 'Cliente',
}

/** O que o atendimento ainda não manda sozinho. */
export const avisosAutomaticos: readonly AvisoAutomatico[] = [
  {
    tipo: 'escala-de-amanha',
    titulo: 'Escala de amanhã',
    publico: 'colaborador',
    explicacao: 'Na véspera, o posto e o horário de cada um.',
  },
  {
    tipo: 'troca-de-ultima-hora',
    titulo: 'Troca de posto no mesmo dia',
    publico: 'colaborador',
    explicacao: 'O novo posto, assim que a troca é gravada.',
    furaSilencio: true,
  },
  {
    tipo: 'vaga-em-evento',
    titulo: 'Vaga em evento',
    publico: 'prestador',
    explicacao: 'O convite para uma diária, a quem tem a função pedida.',
    cuidado: 'Só oferta: ordem ou cobrança a um prestador parece vínculo de emprego.',
  },
  {
    tipo: 'fatura-a-vencer',
    titulo: 'Fatura a vencer',
    publico: 'cliente',
    explicacao: 'O lembrete com o link da fatura, antes do vencimento.',
  },
]
