/**
 * Builds the text of a payslip spreadsheet separated by semicolons: a header, then two rows per
 * person, one for salary and one for INSS.
 */
const CABECALHO =
  'Competência;Nome;CPF;Matrícula;Descrição;Provento;Desconto;Total de proventos;Total descontos;Valor líquido'

export interface PessoaDaPlanilha {
  nome: string
  cpf?: string
  matricula?: string
  /** Em reais inteiros; o INSS é sempre 100. */
  salario?: number
  /**
   * Defaults to the salary minus 100, so 2000 gives 1900; another value makes totals that
   * disagree.
   */
  liquido?: number | string
}

export const planilhaDeContracheques = (competencia: string, pessoas: readonly PessoaDaPlanilha[]): string =>
  [
    CABECALHO,
    ...pessoas.flatMap(({ nome, cpf = '', matricula = '', salario = 2000, liquido = salario - 100 }) =>
      [`Salário;${salario},00;`, 'INSS;;100,00'].map(verba =>
        [competencia, nome, cpf, matricula, verba, salario, '100', liquido].join(';'),
      ),
    ),
  ].join('\r\n')
