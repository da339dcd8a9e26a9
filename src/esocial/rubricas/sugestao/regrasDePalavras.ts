/**
 * Holds the word rules that lead from a normalised rubric name to a nature, plus two tests for
 * names that merely mention another item. Patterns must be written in the form that
 * normalizarNomeDeRubrica produces: lower case, no accents, abbreviations expanded. Order decides
 * between overlapping rules: 'terco ferias' fits both 1017 and 1016 and gets 1017, which comes
 * first. None of the patterns has the g flag; with it, test() would remember its position between
 * calls and give varying answers.
 */
export type Confianca = 'alta' | 'media'

/**
 * The pattern is tested on the normalised name, while palavras is the text quoted to the user in
 * the reason. When exceto matches, the rule is passed over and the search goes on, so a later,
 * more general rule can still apply: '13 salario' stops at 5001, but with 'adiantamento' in the
 * name exceto keeps 1000 from taking it. The stated confidence is a ceiling, since sugerirNatureza
 * lowers it when the type is unknown or no similar rubric agrees.
 */
type Regra = [natRubr: string, tpRubr: '1' | '2', padrao: RegExp, palavras: string, Confianca, exceto?: RegExp]

/** Nomes que falam de outra verba, e cuja natureza depende do caso. */
export const SO_CITA_OUTRA_VERBA = /\b(base|provisao|media|reflexo|integracao|estorno)\b/

/** Um provento que devolve um desconto não tem a natureza dele. */
export const desfazOutraVerba = (nome: string, tpRubr: string): boolean =>
  tpRubr === '1' && /\b(devolucao|desconto)\b/.test(nome)

/** Da mais específica para a mais geral: vale a primeira que couber. */
export const REGRAS_DE_PALAVRAS: readonly Regra[] = [
  ['9201', '2', /\binss\b/, '"INSS"', 'alta'],
  ['9203', '2', /\birrf\b|imposto de renda/, '"IRRF"', 'alta'],
  ['9213', '2', /\bpensao\b/, '"pensão"', 'alta'],
  ['9214', '2', /adiantamento.*\b13\b|\b13\b.*adiantamento/, '"adiantamento" e "13º"', 'alta'],
  ['9216', '2', /vale transporte/, '"vale-transporte"', 'alta'],
  ['9241', '2', /refeicao/, '"refeição"', 'alta'],
  ['9243', '2', /\bcesta\b/, '"cesta"', 'alta'],
  ['9219', '2', /plano( de)? saude|medica|odontologica/, 'assistência médica ou odontológica', 'alta'],
  ['9250', '2', /seguro( de)? vida/, '"seguro de vida"', 'alta'],
  ['9231', '2', /mensalidade (sindical|associativa)/, '"mensalidade sindical"', 'alta'],
  ['9230', '2', /contribuicao sindical/, '"contribuição sindical"', 'alta'],
  ['9232', '2', /contribuicao assistencia/, '"contribuição assistencial"', 'media'],
  ['9254', '2', /emprestimo|consignado/, '"empréstimo"', 'media'],
  ['9258', '2', /convenio|farmacia/, '"convênio"', 'media'],
  ['9207', '2', /\b(falta|atraso)\b/, '"falta" ou "atraso"', 'alta', /\bdsr\b/],
  ['9200', '2', /adiantamento/, '"adiantamento"', 'alta', /ferias/],
  ['6003', '1', /aviso previo indenizado/, '"aviso prévio indenizado"', 'alta', /\b13\b|ferias/],
  ['6000', '1', /saldo( de)? salario/, '"saldo de salário"', 'alta'],
  ['5504', '1', /adiantamento.*\b13\b|\b13\b.*(adiantamento|1o? parcela)/, '"adiantamento" e "13º"', 'alta'],
  ['5001', '1', /\b13\b/, '"13º"', 'alta', /proporcional|indenizado|rescisao|maternidade/],
  ['6006', '1', /ferias proporcional/, '"férias proporcionais"', 'alta'],
  ['6007', '1', /ferias vencida/, '"férias vencidas"', 'media'],
  ['1023', '1', /abono( de)? (pecuniario|ferias)/, '"abono pecuniário"', 'alta'],
  ['1017', '1', /\bterco\b/, '"1/3"', 'alta', /indenizado|rescisao/],
  ['1016', '1', /\bferias\b/, '"férias"', 'alta', /indenizado|rescisao|dobr|adiantamento/],
  ['1409', '1', /salario familia/, '"salário-família"', 'alta'],
  ['4050', '1', /maternidade/, '"maternidade"', 'media', /\b13\b/],
  ['1012', '1', /\b(dsr|rsr)\b|descanso semanal/, '"DSR"', 'alta'],
  ['1006', '1', /intrajornada|interjornada/, '"intrajornada"', 'alta'],
  ['1003', '1', /hora extra/, '"hora extra"', 'alta', /banco/],
  ['1205', '1', /noturno/, '"noturno"', 'alta'],
  ['1203', '1', /periculosidade/, '"periculosidade"', 'alta'],
  ['1202', '1', /insalubridade/, '"insalubridade"', 'alta'],
  ['1206', '1', /anuenio|bienio|trienio|quinquenio|tempo de servico/, 'tempo de serviço', 'alta'],
  ['1207', '1', /comissao/, '"comissão"', 'alta'],
  ['1300', '1', /\bplr\b|participacao.* (lucro|resultado)/, '"participação nos lucros"', 'alta'],
  ['1406', '1', /creche/, '"creche"', 'alta'],
  ['1650', '1', /diaria/, '"diária"', 'media'],
  ['1603', '1', /ajuda( de)? custo/, '"ajuda de custo"', 'media'],
  ['1350', '1', /estagio/, '"estágio"', 'media'],
  ['2501', '1', /premio/, '"prêmio"', 'alta'],
  ['1211', '1', /gratificacao/, '"gratificação"', 'media'],
  ['1000', '1', /\b(salario|ordenado)\b/, '"salário"', 'alta', /adiantamento/],
]
