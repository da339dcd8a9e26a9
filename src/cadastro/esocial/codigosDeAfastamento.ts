import { type Dia, somarDias } from '@/data/calendario/dias'

export const ACIDENTE = '01'
export const DOENCA = '03'
export const FERIAS = '15'
export const SEM_REMUNERACAO = '21'
export const MANDATO_SINDICAL = '24'

export const QUEM_PAGA_NO_MANDATO = { 1: 'Só a empresa', 2: 'Só o sindicato', 3: 'A empresa, e o sindicato completa' }

/** Os códigos em que a empresa paga os 15 primeiros dias, somados os da mesma doença. */
export const MOTIVOS_QUE_SOMAM_15_DIAS: readonly string[] = [ACIDENTE, DOENCA]

const CODIGO_DA_AUSENCIA: ReadonlyMap<unknown, string> = new Map([
  ['atestado', DOENCA],
  ['atestado-odontologico', DOENCA],
  ['acidente-trabalho', ACIDENTE],
])

const CODIGO_DA_ESCALA_ZERADA: ReadonlyMap<unknown, string> = new Map([
  ['inss-doenca', DOENCA],
  ['inss-acidente', ACIDENTE],
  ['maternidade', '17'],
  ['licenca-nao-remunerada', SEM_REMUNERACAO],
])

/** O código da Tabela 18; vazio quando a ausência não é afastamento. */
export const codigoDeAfastamentoDoMotivo = (motivo: unknown): string => CODIGO_DA_AUSENCIA.get(motivo) ?? ''

export const codigoDeAfastamentoDaEscalaZerada = (motivo: unknown): string => CODIGO_DA_ESCALA_ZERADA.get(motivo) ?? ''

/** O afastamento começou no primeiro dos atestados colados nele; nulo quando não há nenhum. */
export function inicioPelasAusenciasAnteriores(
  inicio: Dia,
  codMotAfast: string,
  ausencias: readonly { data: Dia; motivo?: string }[],
): Dia | null {
  const dias = new Set(
    ausencias.filter(({ motivo }) => codigoDeAfastamentoDoMotivo(motivo) === codMotAfast).map(({ data }) => data),
  )
  let primeiro = inicio
  while (dias.has(somarDias(primeiro, -1))) primeiro = somarDias(primeiro, -1)
  return primeiro === inicio ? null : primeiro
}

export const DIAS_DA_MESMA_DOENCA = 60

interface Afastamento {
  inicio: Dia
  fim?: Dia | null
  codMotAfast: string
}

/** O último afastamento do mesmo código que acabou nos 60 dias antes deste. */
export function afastamentoAnteriorEm60Dias<A extends Afastamento>(
  { inicio, codMotAfast }: Afastamento,
  anteriores: readonly A[],
): (A & { fim: Dia }) | null {
  const desde = somarDias(inicio, -DIAS_DA_MESMA_DOENCA)
  const noPrazo = anteriores.filter(
    (outro): outro is A & { fim: Dia } =>
      outro.codMotAfast === codMotAfast && !!outro.fim && outro.fim >= desde && outro.fim < inicio,
  )
  return noPrazo.sort((a, b) => a.fim.localeCompare(b.fim)).at(-1) ?? null
}
