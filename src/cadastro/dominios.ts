/**
 * Provides the fixed code lists of an employee or company record and turns a stored code into
 * readable text. Each list is written as compact pairs, which dominio expands into objects when
 * the module loads. rotuloDoCodigo searches whichever list it is handed, so the caller must pair
 * the code with the right one: '03' is a level of schooling in one list and a reason for leave in
 * another. The search goes by equality, so the order of a list affects just how it is displayed.
 */
export interface ItemDoDominio {
  /**
   * Kept as text because leading zeros count: the number 1 becomes '1' and does not match '01'.
   */
  readonly codigo: string
  readonly texto: string
}

/**
 * The readonly result keeps typed callers from changing a list that the whole program shares.
 * Codes are not checked for duplicates here, and the lookup would stop at the first of two equal
 * ones.
 */
const dominio = (textos: readonly (readonly [codigo: string, texto: string])[]): readonly ItemDoDominio[] =>
  textos.map(([codigo, texto]) => ({ codigo, texto }))

/** eSocial, `grauInstr`. */
export const grausDeInstrucao = dominio([
  ['01', 'Analfabeto'],
  ['02', 'Até o 5º ano incompleto do fundamental'],
  ['03', '5º ano completo do fundamental'],
  ['04', 'Do 6º ao 9º ano do fundamental incompleto'],
  ['05', 'Ensino fundamental completo'],
  ['06', 'Ensino médio incompleto'],
  ['07', 'Ensino médio completo'],
  ['08', 'Superior incompleto'],
  ['09', 'Superior completo'],
  ['10', 'Pós-graduação completa'],
  ['11', 'Mestrado completo'],
  ['12', 'Doutorado completo'],
])

/** eSocial, `racaCor`. */
export const racasCores = dominio([
  ['1', 'Branca'],
  ['2', 'Preta'],
  ['3', 'Parda'],
  ['4', 'Amarela'],
  ['5', 'Indígena'],
  ['6', 'Não informado'],
])

/**
 * Codes are compared exactly, case included, so a stored 'm' would be shown as 'm' and not as
 * "Masculino".
 */
export const sexos = dominio([
  ['M', 'Masculino'],
  ['F', 'Feminino'],
])

/** eSocial, `tpJornada`. */
export const tiposDeJornada = dominio([
  ['2', '12 × 36 (12 horas de trabalho, 36 de descanso)'],
  ['3', 'Horário fixo e folga variável'],
  ['4', 'Horário fixo e folga fixa no domingo'],
  ['5', 'Horário fixo e folga fixa fora do domingo'],
  ['6', 'Horário fixo, folga fixa em outro dia e folga periódica no domingo'],
  ['7', 'Turno ininterrupto de revezamento'],
  ['9', 'Demais tipos de jornada'],
])

/** eSocial, `tmpParc`. */
export const temposParciais = dominio([
  ['0', 'Não é tempo parcial'],
  ['1', 'Tempo parcial de até 25 horas por semana'],
  ['2', 'Tempo parcial de até 30 horas por semana'],
  ['3', 'Tempo parcial de até 26 horas por semana'],
])

/** eSocial, `classTrib` da empresa. */
export const classificacoesTributarias = dominio([
  ['99', 'Pessoa jurídica em geral'],
  ['01', 'Optante pelo Simples, com a contribuição da empresa substituída'],
  ['02', 'Optante pelo Simples, com a contribuição da empresa não substituída'],
  ['03', 'Optante pelo Simples, com as duas formas'],
  ['04', 'Microempreendedor individual (MEI)'],
  ['80', 'Entidade beneficente isenta das contribuições sociais'],
  ['14', 'Sindicato em geral'],
])

/** eSocial, `codMotAfast`. */
export const motivosDeAfastamento = dominio([
  ['03', 'Doença ou acidente NÃO relacionado ao trabalho'],
  ['01', 'Doença ou acidente do trabalho'],
  ['17', 'Licença-maternidade'],
  ['18', 'Prorrogação da licença-maternidade (Empresa Cidadã)'],
  ['19', 'Aborto não criminoso'],
  ['20', 'Licença-maternidade por adoção ou guarda judicial'],
  ['07', 'Licença para acompanhar familiar doente'],
  ['16', 'Licença remunerada (lei, liberalidade ou convenção)'],
  ['21', 'Licença não remunerada ou suspensão por obrigação legal'],
  ['24', 'Mandato sindical'],
  ['25', 'Mulher vítima de violência (Lei Maria da Penha)'],
  ['27', 'Suspensão do contrato para qualificação (art. 476-A da CLT)'],
  ['29', 'Serviço militar obrigatório'],
  ['11', 'Cárcere'],
  ['06', 'Aposentadoria por invalidez'],
])

/** eSocial, tabela 07. */
export const tiposDeDependente = dominio([
  ['01', 'Cônjuge'],
  ['02', 'Companheiro(a), com filho ou união estável'],
  ['03', 'Filho(a) ou enteado(a)'],
  ['04', 'Filho(a) ou enteado(a) em faculdade ou escola técnica'],
  ['06', 'Irmão(ã), neto(a) ou bisneto(a) sob guarda judicial'],
  ['07', 'Irmão(ã), neto(a) ou bisneto(a) sob guarda, em faculdade ou escola técnica'],
  ['09', 'Pais, avós e bisavós'],
  ['10', 'Menor pobre sob guarda judicial'],
  ['11', 'Pessoa incapaz de quem é tutor ou curador'],
  ['12', 'Ex-cônjuge'],
  ['99', 'Agregado ou outros'],
])

/** eSocial, tabela 01: as que uma ficha pode ter. */
export const categoriasDeTrabalhador = dominio([
  ['101', 'Empregado em geral'],
  ['103', 'Aprendiz'],
  ['105', 'Contrato a termo (Lei 9.601)'],
  ['106', 'Trabalhador temporário'],
  ['111', 'Contrato intermitente'],
  ['701', 'Autônomo'],
  ['901', 'Estagiário'],
])

/** eSocial, `indAprend`. */
export const contratacoesDeAprendiz = dominio([
  ['1', 'Contratação direta pela empresa'],
  ['2', 'Contratação indireta, por entidade'],
])

/** O texto do código; o que a lista não conhece aparece como o próprio código, nunca em branco. */
export function rotuloDoCodigo(lista: readonly ItemDoDominio[], codigo: unknown): string {
  // Records may hold the code as a number, so 0 becomes '0' and can match a listed '0'. Null and
  // undefined become an empty text.
  const texto = String(codigo ?? '')
  // The list is consulted first, so a zero that is listed keeps its label. After that, the number
  // 0 and empty values become a dash, and anything else shows as itself: 7 outside the list gives
  // '7'. The text '0' outside the list also stays '0', since the zero test looks at the original
  // value.
  return lista.find(item => item.codigo === texto)?.texto ?? (codigo === 0 || texto === '' ? '—' : texto)
}
