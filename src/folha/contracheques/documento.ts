/*
 * Defines the common shape of the payment papers, from the monthly payslip to the yearly income
 * statement, with a few helpers that work on it. The title table comes first because its keys are
 * also the list of valid types. Company, person, items, totals and bases are shared by all types,
 * while what belongs to one kind of paper goes into extras.
 */
import type { Instante } from '@nuvem/comum/valores'
import type { Dia, Mes } from '@/data/calendario/dias'
import { soDigitos } from '@/data/texto/basico'
import type { ParteDoPagamento } from '../fechamento/partesDoPagamento'

/**
 * A key added here becomes a valid tipo at once. Renaming one is riskier: in demonstracao.ts tipo
 * takes part in both the id and the hashed content, so a payslip published under the old key would
 * no longer match.
 */
export const TITULOS_DOS_DOCUMENTOS_DE_PAGAMENTO = Object.freeze({
  mensal: 'Demonstrativo de pagamento de salário',
  adiantamento: 'Recibo de adiantamento salarial',
  complementar: 'Folha complementar',
  decimo1: '13º salário — 1ª parcela',
  decimo2: '13º salário — 2ª parcela',
  ferias: 'Recibo de férias',
  rescisao: 'Demonstrativo da rescisão',
  intermitente: 'Recibo do trabalho intermitente',
  beneficio: 'Recibo de entrega de benefício',
  ficha_anual: 'Ficha financeira anual',
  informe: 'Comprovante de rendimentos pagos e de imposto sobre a renda retido na fonte',
})

export type TipoDeDocumentoDePagamento = keyof typeof TITULOS_DOS_DOCUMENTOS_DE_PAGAMENTO

/** "ao_vivo" é a conta de um mês aberto: imprime-se como prévia e nunca se publica. */
export type OrigemDoContracheque = 'congelado' | 'importado' | 'ao_vivo'

/**
 * Each field may be absent or null, so whoever reads one has to handle both.
 */
type Opcionais<Campo extends string, Valor> = Partial<Record<Campo, Valor | null>>

export interface EmpresaDoContracheque extends Opcionais<'id' | 'cnpj' | 'endereco' | 'logo' | 'cor', string> {
  nome: string
}

export interface PessoaDoContracheque
  extends Opcionais<'matricula' | 'cargo' | 'cbo' | 'admissao' | 'posto' | 'departamento' | 'banco', string> {
  nome: string
  /** Sempre mascarado. */
  cpf?: string | null
}

export interface VerbaDoContracheque
  extends Opcionais<'codigo' | 'referencia' | 'comoFoiCalculado', string>,
    Opcionais<'provento' | 'desconto', number> {
  descricao: string
}

export interface BasesDoContracheque
  extends Opcionais<'salarioBase' | 'baseInss' | 'baseFgts' | 'fgtsMes' | 'baseIrrf' | 'dependentesIrrf', number> {
  faixaIrrf?: string
}

export interface ValorDescrito {
  descricao: string
  valor: number
}

/**
 * Nothing ties a block to its tipo: filling ferias in a paper of type mensal compiles, so the
 * match is up to whoever builds the document.
 */
export interface ExtrasDoContracheque {
  mesAnterior?: { liquido: number }
  bancoDeHoras?: string
  feriasAVencer?: string
  espelho?: { linhas: { dia: string; batidas: string }[]; resumo: { rotulo: string; valor: string }[] }
  ferias?: { aquisitivo?: string; gozoInicio?: Dia; gozoFim?: Dia; retorno?: Dia; dias?: number }
  decimo?: { avos?: number; primeiraParcela?: number | null }
  adiantamento?: { descontaEm?: Mes }
  rescisao?: { motivo?: string; aviso?: string; desligamento?: Dia; projecao?: Dia }
  intermitente?: { convocacoes: { inicio: Dia; fim: Dia; local: string; horas: string }[] }
  beneficio?: { itens: { nome: string; quantidade: string; valor: number; desconto: number }[] }
  anual?: {
    meses: Mes[]
    linhas: { descricao: string; valores: number[]; total: number; tipo: 'provento' | 'desconto' }[]
  }
  informe?: Opcionais<
    'rendimentos' | 'previdenciaOficial' | 'previdenciaComplementar' | 'pensao' | 'irRetido',
    number
  > &
    Opcionais<'anoCalendario' | 'complementares' | 'responsavel', string> &
    Opcionais<'isentos' | 'exclusivos', ValorDescrito[]>
}

/** Todo papel de pagamento que chega a um colaborador. Dinheiro em centavos inteiros. */
export interface DocumentoDePagamento {
  tipo: TipoDeDocumentoDePagamento
  origem?: OrigemDoContracheque
  competencia: Mes
  titulo?: string | null
  empresa: EmpresaDoContracheque
  pessoa: PessoaDoContracheque
  verbas: VerbaDoContracheque[]
  /**
   * The totals are stored, not worked out from verbas, so whoever changes an item must see to them
   * too. contrachequesCongelados passes the document through conferirContracheque and keeps the
   * outcome in naoFecha.
   */
  totalProventos: number
  totalDescontos: number
  liquido: number
  bases: BasesDoContracheque
  mensagens: string[]
  pagamento: { data?: Dia | null; forma?: 'deposito' | 'especie' } | null
  /** Só quando se pagou em mais de um dia. */
  partesDoPagamento?: readonly ParteDoPagamento[]
  autenticidade?: { codigo: string; url: string; qrSvg?: string | null; emitidoEm?: Dia }
  extras?: ExtrasDoContracheque | null
  /** A resposta que a pessoa deu a este papel no portal. Só ao imprimir: não faz parte do que se publica. */
  recebido?: { em: Instante; codigo: string }
  /** O posto a que se entrega, com o nome do cliente. Só ao imprimir. */
  lote?: string
}

/**
 * An empty titulo falls back to the table just like a null one: with tipo ferias, both give
 * 'Recibo de férias'.
 */
export const tituloDoDocumento = ({ titulo, tipo }: DocumentoDePagamento): string =>
  titulo || TITULOS_DOS_DOCUMENTOS_DE_PAGAMENTO[tipo]

/**
 * A new yearly type has to be added here by hand; the title table does not carry that distinction.
 */
export const ehDocumentoAnual = ({ tipo }: DocumentoDePagamento): boolean =>
  tipo === 'ficha_anual' || tipo === 'informe'

/**
 * Anything without exactly 11 digits gives null, never a half-masked number. 111.222.333-44
 * becomes ***.222.333-**, so only the six middle digits stay.
 */
export function mascararCpf(cpf: unknown): string | null {
  const digitos = soDigitos(cpf)
  return digitos.length === 11 ? `***.${digitos.slice(3, 6)}.${digitos.slice(6, 9)}-**` : null
}
