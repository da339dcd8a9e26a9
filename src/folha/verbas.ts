/**
 * Holds the catalogue of payroll items, each with a label and the side it falls on, earning or
 * deduction. The catalogue object is the single source: the key type is derived from it, and the
 * runtime check looks keys up in it, so a new entry reaches both without further edits. Values of
 * uncertain origin pass through that check before being used as keys, and a recurring discount
 * that fails it falls back to a generic item.
 */
export type LadoDaVerba = 'provento' | 'desconto'

/**
 * The cast keeps `lado` typed as the union; a bare literal here would widen to `string`, and code
 * that needs a `LadoDaVerba` would no longer compile.
 */
const provento = (rotulo: string) => ({ rotulo, lado: 'provento' as LadoDaVerba })
/**
 * Same shape as `provento`, so all entries can be read alike and told apart by `lado` alone.
 */
const desconto = (rotulo: string) => ({ rotulo, lado: 'desconto' as LadoDaVerba })

/** Tudo o que o sistema sabe pagar ou descontar. Cada empresa liga a cada verba uma rubrica sua. */
export const VERBAS_DA_FOLHA = {
  salarioBase: provento('Salário'),
  periculosidade: provento('Adicional de periculosidade'),
  insalubridade: provento('Adicional de insalubridade'),
  adicionalNoturno: provento('Adicional noturno'),
  horaExtra: provento('Horas extras'),
  horaExtraDomFer: provento('Horas extras em domingo e feriado'),
  dsr: provento('DSR sobre horas extras'),
  diferencaDeFerias: provento('Diferença de férias'),
  salarioFamilia: provento('Salário-família'),
  gratificacao: provento('Gratificação'),
  premio: provento('Prêmio'),
  reembolso: provento('Reembolso'),
  diferencaSalarial: provento('Diferença salarial'),
  horaExtraAnterior: provento('Horas extras de mês anterior'),
  noturnoAnterior: provento('Adicional noturno de mês anterior'),
  dsrAnterior: provento('DSR de mês anterior'),
  estornoDeFaltas: provento('Devolução de faltas de mês anterior'),
  estornoDeAfastamento: provento('Dias de afastamento devolvidos'),

  inss: desconto('INSS'),
  irrf: desconto('IRRF'),
  descontoVT: desconto('Vale-transporte'),
  descontoVR: desconto('Vale-refeição'),
  descontoFaltas: desconto('Faltas'),
  faltasAnteriores: desconto('Faltas de mês anterior'),
  afastamentoAnterior: desconto('Dias de afastamento pagos a mais'),
  pagoAMais: desconto('Verba paga a mais em mês anterior'),
  descontoSalarial: desconto('Desconto no salário'),
  descontoAvulso: desconto('Desconto avulso'),
  descontoSaldoDoDecimo: desconto('Saldo do 13º a descontar'),
  descontoRecorrente: desconto('Desconto recorrente'),
  descontoCesta: desconto('Cesta básica'),
  descontoCestaForaDoPat: desconto('Cesta básica (fora do PAT)'),
  descontoPlanoDeSaude: desconto('Plano de saúde'),
  descontoPlanoOdontologico: desconto('Plano odontológico'),
  descontoSeguroDeVida: desconto('Seguro de vida'),
  adiantamentoQuinzenal: desconto('Adiantamento quinzenal'),
  descontoDoMesAnterior: desconto('Desconto do mês anterior'),
  adiantamentos: desconto('Adiantamento'),

  ferias: provento('Férias'),
  tercoFerias: provento('1/3 de férias'),
  adiantamentoFerias: provento('Férias do mês seguinte, adiantadas'),
  abonoFerias: provento('Abono pecuniário com 1/3'),
  dobraDeFerias: provento('Dobra de férias com 1/3'),
  adiantamentoDecimo: provento('1ª parcela do 13º'),
  inssFerias: desconto('INSS sobre férias'),
  provisaoInssFerias: desconto('INSS das férias do mês seguinte'),
  irrfFerias: desconto('IRRF sobre férias'),
  descontoAdiantamentoFerias: desconto('Férias pagas no mês anterior'),

  decimoTerceiro: provento('13º salário'),
  saldoDevedorDoDecimo: provento('Saldo devedor do 13º'),
  descontoAdiantamentoDecimoAnual: desconto('1ª parcela do 13º, já paga'),
  inssDecimo: desconto('INSS sobre o 13º'),
  irrfDecimo: desconto('IRRF sobre o 13º'),

  saldoDeSalario: provento('Saldo de salário na rescisão'),
  avisoPrevioIndenizado: provento('Aviso prévio indenizado'),
  decimoNaRescisao: provento('13º proporcional na rescisão'),
  feriasVencidas: provento('Férias vencidas na rescisão, com 1/3'),
  feriasProporcionais: provento('Férias proporcionais, com 1/3'),
  dobraNaRescisao: provento('Dobra de férias na rescisão, com 1/3'),
  indenizacaoDoArt479: provento('Indenização do art. 479'),
  descontoDoAviso: desconto('Aviso prévio não cumprido'),
  indenizacaoDoArt480: desconto('Indenização do art. 480'),
}

/**
 * Works because the catalogue has no type annotation: declaring it as `Record<string, …>` would
 * turn this union into plain `string`, and misspelt keys would compile.
 */
export type VerbaDaFolha = keyof typeof VERBAS_DA_FOLHA

/**
 * `Object.hasOwn` ignores inherited names: `'toString' in VERBAS_DA_FOLHA` would be true, but here
 * `'toString'` gives false. Null, undefined and numbers stop at the `typeof` test. On true, the
 * caller's value is narrowed to `VerbaDaFolha`.
 */
export const ehVerbaDaFolha = (chave: unknown): chave is VerbaDaFolha =>
  typeof chave === 'string' && Object.hasOwn(VERBAS_DA_FOLHA, chave)

/**
 * Absent, null, empty or unknown `verba` all end in `descontoRecorrente`, so callers always get a
 * key that exists in the catalogue. For example, `{ verba: 'descontoCesta' }` keeps its own key,
 * while `{ verba: 'x' }` gets the generic one. Renaming a catalogue key therefore moves discounts
 * stored under the old name to the generic item, with no error.
 */
export const verbaDoDescontoRecorrente = ({ verba }: { verba?: string | null }): VerbaDaFolha =>
  ehVerbaDaFolha(verba) ? verba : 'descontoRecorrente'
