/*
 * Declares the settings a company fills in for each operator: label, tab, section, default and
 * where the value ends up in the file. A compact table of rows is expanded when the module loads
 * into one flat list, which is then filtered by layout and tab. Adding a setting normally means
 * adding a row, with its key also present in the ChaveDeTexto type. Nothing here reads or writes
 * the values themselves.
 */
import type { Opcoes } from '@/data/ui/listas/opcoes'
import type { AbaDaOperadora, ChaveDeTexto, CodigoDaOperadora } from './tipos'
import { DIA_DO_CREDITO_PADRAO } from './vr/previaDoArquivo'
import { descricaoDoProduto, PRODUTO_PADRAO, PRODUTOS_DA_VR } from './vr/produtos'

/**
 * The fields of one section() call point to the same object, so a screen can group them by
 * reference. Treat it as read-only: changing it through one field changes its neighbours.
 */
export interface SecaoDaOperadora {
  titulo: string
  frase: string
  /** Secundária: nasce fechada. */
  dobrada?: true
}

/**
 * One setting after expansion. It can belong to several layouts and still be a single value, as
 * the postal code does for VR, APB and Alelo.
 */
export interface CampoDaOperadora {
  /**
   * The CPF key is named apart because it is a yes/no choice and not one of the free-text keys.
   */
  chave: ChaveDeTexto | 'cpfComZerosAEsquerda'
  /** O que vem entre parênteses no fim vai para a ajuda. */
  rotulo: string
  /**
   * Decides the tab; camposDe filters by it, so a field appears under one tab only.
   */
  aba: AbaDaOperadora
  secao: SecaoDaOperadora
  /**
   * Layouts in which the field appears. Being listed here does not make it required.
   */
  layouts: readonly CodigoDaOperadora[]
  /**
   * Read by obrigatorioNo. Leaving it out makes the field optional in each of its layouts, as with
   * the address complement.
   */
  obrigatorioEm?: readonly CodigoDaOperadora[]
  /**
   * Text that tells what happens when the field is blank, and not necessarily a value to write:
   * '04.02' is a real version, while 'em branco' and 'não vão' are descriptions. Do not copy it
   * into a file unseen.
   */
  padrao?: string
  /**
   * Marks a yes/no field, whose default is given as the word 'Sim' and not as a boolean.
   */
  simNao?: true
  /**
   * Accepts a map of key to label or a list of id and nome. The default need not be among the
   * choices: the VR request offers only VR or VA, and leaving it blank stands for both.
   */
  opcoes?: Opcoes
  ajuda?: string
  /**
   * Position in the file, written for people. No code here interprets it, so it has to be edited
   * by hand when a writer's columns move.
   */
  onde: string
}

/**
 * What a row may add or override. The five keys left out come from the row itself or from its
 * section, so a row cannot move to another tab.
 */
type Mais = Partial<Omit<CampoDaOperadora, 'chave' | 'rotulo' | 'aba' | 'secao' | 'onde'>>
/**
 * A tuple keeps the table short, but the order counts: label and place are both strings, and
 * swapping them would still compile.
 */
type Linha = [chave: CampoDaOperadora['chave'], rotulo: string, onde: string, mais?: Mais]

/**
 * Expands rows into full fields by copying the section's layouts, tab and heading into each. The
 * row's extras are spread last, so a row can replace the section's layouts, which SO_ALELO depends
 * on.
 */
const secao = (
  layouts: CodigoDaOperadora[],
  aba: AbaDaOperadora,
  secao: SecaoDaOperadora,
  linhas: Linha[],
): CampoDaOperadora[] =>
  linhas.map(([chave, rotulo, onde, mais]) => ({ chave, rotulo, onde, aba, secao, layouts, ...mais }))

/**
 * Built from the product map, so a new product shows up in both the VR and the VA choices without
 * a change here.
 */
const PRODUTOS = [...PRODUTOS_DA_VR.keys()].map(id => ({ id, nome: descricaoDoProduto(id) }))
/**
 * Names the record but no positions, because the rows that use it serve more than one layout.
 */
const NO_ENDERECO = 'o registro do endereço de entrega'
/**
 * Required by APB and Alelo. The same rows also appear for VR, where they stay optional.
 */
const DO_VT: Mais = { obrigatorioEm: ['apb', 'alelo'] }
/**
 * Replaces the section's three layouts with two, so district, city and state do not appear for
 * APB. Among those left, only Alelo requires them.
 */
const SO_ALELO: Mais = { layouts: ['vr', 'alelo'], obrigatorioEm: ['alelo'] }
/**
 * Shared warning for RioCard codes, telling the user that the typed code goes out as it is.
 */
const DO_MANUAL = 'Vai como for digitado: confira no manual da RioCard.'

/**
 * The order of sections and rows is the order camposDe returns. Keys are meant to occur once; a
 * setting used by several operators is one row with several layouts, not a copy per operator. The
 * product and credit-day defaults come from the VR modules, so they follow a change made there.
 * The choice 'inteiro' of formatoValor is the same word somaLidaDeVolta tests before multiplying
 * by 100, so renaming it needs care in both places.
 */
export const CAMPOS_DA_OPERADORA: readonly CampoDaOperadora[] = [
  ...secao(['vr'], 'essencial', { titulo: 'Contrato com a VR', frase: 'O que todo pedido leva.' }, [
    [
      'vrLocalEntrega',
      'Código do local de entrega (o local padrão da empresa)',
      'registro 30, posições 28 a 57',
      {
        obrigatorioEm: ['vr'],
        ajuda: 'O mesmo que está no portal da VR. É para lá que vão os cartões novos.',
      },
    ],
    [
      'vrBeneficios',
      'O que a empresa pede à VR',
      'um arquivo para cada vale',
      {
        padrao: 'VR e VA',
        opcoes: { VR: 'Só vale-refeição', VA: 'Só vale-alimentação' },
      },
    ],
    [
      'vrProduto',
      'Produto contratado (o do vale-refeição)',
      'registros 50 e 60, posições 17 a 19',
      {
        padrao: PRODUTO_PADRAO.VR,
        opcoes: PRODUTOS,
      },
    ],
    [
      'vaProduto',
      'Produto do vale-alimentação (VA)',
      'registros 50 e 60, posições 17 a 19',
      {
        padrao: PRODUTO_PADRAO.VA,
        opcoes: PRODUTOS,
      },
    ],
    [
      'vrDiaCredito',
      'Dia do crédito (de 1 a 31)',
      'registro 50, posições 20 a 27',
      { padrao: String(DIA_DO_CREDITO_PADRAO) },
    ],
    [
      'vrNomeNoCartao',
      'Nome da pessoa no cartão',
      'registro 30, posições 120 a 143',
      {
        padrao: 'em branco',
        opcoes: { abreviado: 'Abreviado pelo sistema' },
      },
    ],
  ]),
  ...secao(
    ['vr'],
    'entrega',
    { titulo: 'Cadastro do local padrão', frase: 'Só é preciso se o local ainda não existe no portal da VR.' },
    [
      [
        'vrNomeLocal',
        'Nome do local',
        'registro 10, posições 47 a 126',
        {
          ajuda: 'Com o nome, o arquivo cadastra o local. Sem ele, vai só o código.',
        },
      ],
      ['vrTipoLogradouro', 'Tipo de logradouro (rua, avenida, estrada)', 'registro 10, posições 127 a 146'],
    ],
  ),
  ...secao(
    ['vr', 'apb', 'alelo'],
    'entrega',
    { titulo: 'Endereço da empresa', frase: 'Onde a operadora entrega os cartões.' },
    [
      ['cep', 'CEP', NO_ENDERECO, DO_VT],
      ['logradouro', 'Logradouro', NO_ENDERECO, DO_VT],
      ['numero', 'Número', NO_ENDERECO, DO_VT],
      ['complemento', 'Complemento', NO_ENDERECO],
      ['bairro', 'Bairro', NO_ENDERECO, SO_ALELO],
      ['cidade', 'Cidade', NO_ENDERECO, SO_ALELO],
      ['uf', 'UF', NO_ENDERECO, SO_ALELO],
      ['responsavel', 'Quem recebe', NO_ENDERECO],
    ],
  ),
  ...secao(
    ['vr'],
    'entrega',
    { titulo: 'CNPJ e e-mails do local', frase: 'Só vão junto com o cadastro do local padrão.', dobrada: true },
    [
      ['vrCnpjLocal', 'CNPJ associado ao local', 'registro 11, posições 47 a 60'],
      ['vrNomeEmpresaCartao', 'Nome da empresa no cartão (até 24 letras)', 'registro 11, posições 61 a 84'],
      ['vrEmailFinanceiro', 'E-mail do financeiro', 'registro 11, posições 85 a 154'],
      ['vrEmailResponsavel1', 'E-mail do 1º responsável', 'registro 12, posições 47 a 106'],
      ['vrEmailResponsavel2', 'E-mail do 2º responsável', 'registro 12, posições 150 a 209'],
      ['vrEmailResponsavel3', 'E-mail do 3º responsável', 'registro 12, posições 253 a 312'],
    ],
  ),
  ...secao(
    ['riocard'],
    'essencial',
    { titulo: 'Cadastro de usuários', frase: 'O arquivo que apresenta as pessoas à RioCard antes do primeiro pedido.' },
    [
      ['rioVersaoUsuarios', 'Versão do cadastro', 'cabeçalho do CADUSU, posições 14 a 18', { padrao: '04.02' }],
      ['rioCidade', 'Cidade da recarga (o código da tabela 01)', 'CADUSU, posições 80 e 81', { ajuda: DO_MANUAL }],
      ['rioRede', 'Rede de recarga (o código da tabela 02)', 'CADUSU, posições 82 e 83', { ajuda: DO_MANUAL }],
      ['rioTipoCartao', 'Tipo de cartão (de 01 a 10)', 'CADUSU, posições 97 e 98', { ajuda: DO_MANUAL }],
      [
        'rioDadosAdicionais',
        'Dados adicionais das pessoas (nascimento, sexo, RG, telefone e e-mail)',
        'CADUSU, posições 99 a 201',
        {
          padrao: 'não vão',
          opcoes: { exige: 'Vão: o tipo de cartão exige' },
          ajuda: 'O manual da RioCard diz que tipos de cartão os exigem.',
        },
      ],
    ],
  ),
  ...secao(
    ['riocard'],
    'entrega',
    { titulo: 'Entrega e liberação', frase: 'O que ficar em branco não vai no pedido.' },
    [
      [
        'rioEntrega',
        'Entrega dos cartões',
        'PEDIDO, tipo de entrega',
        {
          opcoes: { D: 'Em domicílio', A: 'Retirada em agência' },
        },
      ],
      ['rioAgencia', 'Número da agência', 'PEDIDO, agência', { ajuda: 'Só vai com a retirada em agência.' }],
      ['rioDiaLiberacao', 'Dia da liberação da carga (de 1 a 31)', 'PEDIDO, data de liberação'],
    ],
  ),
  ...secao(['apb'], 'essencial', { titulo: 'Contrato com a operadora', frase: 'Os códigos que ela deu à empresa.' }, [
    ['idClienteOperadora', 'Código da empresa na operadora', 'registro 1, posições 2 a 10', { obrigatorioEm: ['apb'] }],
    ['fornecedor', 'Código do fornecedor', 'registro 5, posições 151 a 156', { padrao: '000001' }],
    ['redeRecarga', 'Rede de recarga', 'registro 5, posições 157 a 176'],
    ['ramoAtividade', 'Ramo de atividade', 'registro 1, posições 165 a 168'],
  ]),
  ...secao(
    ['apb'],
    'essencial',
    { titulo: 'Formato do arquivo', frase: 'Mude só se a operadora recusar o pedido-teste.', dobrada: true },
    [
      [
        'formatoValor',
        'Valor da passagem',
        'registro 5, posições 120 a 133',
        {
          padrao: 'centavos',
          opcoes: { centavos: 'Em centavos', inteiro: 'Em reais inteiros' },
        },
      ],
      [
        'cpfComZerosAEsquerda',
        'CPF com zeros à esquerda (até 14 números)',
        'o CPF de cada pessoa',
        { padrao: 'Sim', simNao: true },
      ],
    ],
  ),
  ...secao(['apb'], 'entrega', { titulo: 'Contato da empresa', frase: 'Com quem a operadora fala.' }, [
    ['nomeFantasia', 'Nome fantasia', 'registro 1, posições 85 a 124', { ajuda: 'Sem ele, vai a razão social.' }],
    ['email', 'E-mail', 'registro 1, posições 266 a 315'],
    ['ddd', 'DDD', 'registro 1, posições 169 e 170'],
    ['telefone', 'Telefone', 'registro 1, posições 171 a 180'],
  ]),
  ...secao(
    ['alelo'],
    'essencial',
    { titulo: 'Formato do arquivo', frase: 'A versão está no documento que a Alelo entrega a quem contrata.' },
    [['aleloVersao', 'Versão do layout', 'registro 0, versão', { padrao: '04' }]],
  ),
]

/**
 * Without aba, the fields of both tabs come back, in table order. An operator with no rows gives
 * an empty list.
 */
export const camposDe = (layout: CodigoDaOperadora, aba?: AbaDaOperadora): CampoDaOperadora[] =>
  CAMPOS_DA_OPERADORA.filter(campo => campo.layouts.includes(layout) && (!aba || campo.aba === aba))

/**
 * Takes any string as layout, spreadsheet ids included, and answers false for one the field does
 * not list. It says only whether the field is required, not whether it is filled.
 */
export const obrigatorioNo = (layout: string, { obrigatorioEm = [] }: CampoDaOperadora): boolean =>
  obrigatorioEm.some(codigo => codigo === layout)

/** Uma sigla entre parênteses faz parte do nome. */
export function partesDoRotulo(rotulo: string): { curto: string; resto: string | null } {
  // Needs at least four characters in parentheses at the very end. "Dia do crédito (de 1 a 31)"
  // splits into "Dia do crédito" and "de 1 a 31", while "Produto do vale-alimentação (VA)" stays
  // whole with a null resto. When nothing matches, the empty array makes both defaults apply.
  const [, curto = rotulo, resto = null] = /^(.*?)\s*\(([^()]{4,})\)$/.exec(rotulo) ?? []
  return { curto, resto }
}
