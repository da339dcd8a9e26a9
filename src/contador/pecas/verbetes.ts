/**
 * Holds the raw text of the glossary in three lists, which montarGlossario checks and merges in
 * this order. The first two become acronyms that can be marked inside a text, with the key as the
 * exact spelling to look for; the third becomes terms that can just be searched. A key here needs
 * 2 to 10 plain capitals, so anything with a hyphen or a small letter goes in the next list. No
 * meaning should carry a rate or an amount, since that is reported as a problem.
 */
export const siglas = {
  CNAE: 'Classificação Nacional de Atividades Econômicas: o código do que a empresa faz.',
  CNPJ: 'Cadastro Nacional da Pessoa Jurídica: o número da empresa na Receita Federal.',
  COFINS: 'Contribuição para o Financiamento da Seguridade Social.',
  CRC: 'Conselho Regional de Contabilidade, onde o contador tem o seu registro.',
  CSLL: 'Contribuição Social sobre o Lucro Líquido.',
  CST: 'Código de Situação Tributária: diz como um tributo incide na nota.',
  DARF: 'Documento de Arrecadação de Receitas Federais.',
  DP: 'Departamento pessoal.',
  ECD: 'Escrituração Contábil Digital.',
  ECF: 'Escrituração Contábil Fiscal.',
  FAP: 'Fator Acidentário de Prevenção, que multiplica o RAT da empresa.',
  FGTS: 'Fundo de Garantia do Tempo de Serviço.',
  FPAS: 'Fundo da Previdência e Assistência Social: o código que decide as contribuições a terceiros.',
  IBGE: 'Instituto Brasileiro de Geografia e Estatística, que numera os municípios.',
  INSS: 'Instituto Nacional do Seguro Social; por extensão, a contribuição previdenciária.',
  IRPJ: 'Imposto de Renda da Pessoa Jurídica.',
  IRRF: 'Imposto de Renda Retido na Fonte.',
  ISS: 'Imposto Sobre Serviços, do município.',
  MEI: 'Microempreendedor Individual.',
  PIS: 'Programa de Integração Social; por extensão, a contribuição que o custeia.',
  RAT: 'Riscos Ambientais do Trabalho: a contribuição que varia com o risco da atividade.',
}

/**
 * For acronyms the capitals-only rule would refuse: "eSocial" for its small letters, "IBS-CBS" for
 * its hyphen. Each needs a capital beyond the first letter, or a digit, to be told from an
 * ordinary word, and at most 24 characters.
 */
export const siglasMistas = {
  DCTFWeb: 'A declaração dos débitos federais, de onde sai a guia do INSS da folha.',
  'EFD-Reinf': 'A escrituração digital das retenções e de outras informações fiscais.',
  eSocial: 'O sistema do governo que recebe os eventos trabalhistas e a folha.',
  'IBS-CBS': 'O imposto e a contribuição sobre bens e serviços, da reforma tributária.',
  'NFS-e': 'Nota Fiscal de Serviço eletrônica.',
}

/**
 * Each row is term, meaning and the key of the screen that deals with it, or null when there is
 * none. An unknown key is reported when the glossary is built, but the entry stays. A term spelled
 * like an acronym above, whatever its case, would be refused as a repeat.
 */
export const termos = (
  [
    ['Base Fiscal', 'Os valores da lei que a plataforma mantém, cada um com a norma e a vigência.', 'tributos'],
    ['De-para', 'A conta do plano do escritório em que cai cada categoria do financeiro.', 'contas'],
    ['Divergência', 'Um campo que difere do publicado, ou o que mudou num mês já fechado ou exportado.', 'publicacoes'],
    ['Herdado', 'Valor que o sistema já usava e que o contador ainda não conferiu.', 'linha-de-base'],
    ['Linha de base', 'A primeira publicação da empresa, com o que o sistema já usava.', 'linha-de-base'],
    ['Mês fechado', 'Competência em que não se publica nem se desfaz mais nada.', 'fechamento'],
    ['Pedido de ajuste', 'Como a equipe do cliente pede a mudança de um campo travado.', 'solicitacoes'],
    ['Publicação', 'Um conjunto de valores que passa a valer de uma vez.', 'publicacoes'],
    ['Rascunho', 'O que o contador digitou e ainda não publicou: nada nele vale.', 'publicacoes'],
    ['Trava', 'Ligada, os campos fiscais só mudam por uma publicação do contador.', null],
    ['Vigência', 'O período em que um valor vale: do primeiro dia ao último, se houver.', null],
  ] as const
).map(([termo, significado, tela]) => ({ termo, significado, tela }))
