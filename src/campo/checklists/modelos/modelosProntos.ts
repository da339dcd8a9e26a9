/*
 * Holds the library of ready-made checklist templates, grouped by category, together with the
 * small factories that build their items. The list is built once, when the module loads: each
 * factory sets the defaults of its kind and hands over to itemPronto, which numbers the item and
 * passes it through lerItem. Items therefore have the same normalised shape as those read from a
 * stored template. Fields given in extras win over the defaults, because they are spread last.
 */
import { type ItemDoChecklist, lerItem, type OpcaoDoItem } from '../checklistMotor'

/**
 * The const assertion turns the list into the source of the category type, so a template with a
 * misspelt category does not compile. The tests also require every category here to have at least
 * one template.
 */
export const CATEGORIAS_DOS_MODELOS_PRONTOS = ['Segurança', 'Facilities', 'Supervisão', 'Manutenção'] as const
export type CategoriaDoModeloPronto = (typeof CATEGORIAS_DOS_MODELOS_PRONTOS)[number]

export interface ModeloPronto {
  /**
   * Must be unique across the library, and the tests look for 'supervisao-posto' by name, so
   * renaming that one breaks them.
   */
  id: string
  nome: string
  categoria: CategoriaDoModeloPronto
  /**
   * A number here, unlike the typed text the form holds; keep it a whole number from 1 to 100, the
   * range the form accepts on saving.
   */
  meta: number
  itens: ItemDoChecklist[]
}

/**
 * Any item field may be overridden, including tipo and foto, so what is passed here can undo what
 * a factory has set.
 */
type Extras = Partial<ItemDoChecklist>
type Fabrica = (secao: string, nome: string, extras?: Extras) => ItemDoChecklist

/**
 * Runs on across templates, in the order the list below is evaluated: the nine items of the first
 * template get p1 to p9 and the second starts at p10. Inserting or moving an item therefore
 * renumbers the ones after it.
 */
let feitos = 0
/**
 * The base of the other factories. Without extras the item is of the in-order/with-problem kind
 * and has its photo setting at 'se-nao-conforme'.
 */
const itemPronto: Fabrica = (secao, nome, extras) =>
  lerItem({ id: `p${++feitos}`, tipo: 'conforme', foto: 'se-nao-conforme', secao, nome, ...extras })

/**
 * respostaBoa says which answer is the good one. Questions that ask about a problem, such as a
 * leak, pass 'nao', so that answering yes counts against the item.
 */
const simNao = (secao: string, nome: string, respostaBoa: 'sim' | 'nao', extras?: Extras) =>
  itemPronto(secao, nome, { tipo: 'simnao', respostaBoa, ...extras })

/**
 * Takes the lower limit, the upper limit and the unit. A null leaves that side open: [1, null,
 * 'pessoas'] accepts one person or more, while [12, 14.8, 'V'] is closed on both sides.
 */
const medida = (secao: string, nome: string, [min, max, unidade]: [number | null, number | null, string]) =>
  itemPronto(secao, nome, { tipo: 'numero', min, max, unidade })

/**
 * The flag tells whether choosing this text is a good answer.
 */
type ParDeOpcao = readonly [texto: string, boa: boolean]
/**
 * Builds new option objects for each item, so items made from the same list of pairs do not share
 * them.
 */
const escolha = (secao: string, nome: string, pares: readonly ParDeOpcao[]) =>
  itemPronto(secao, nome, { tipo: 'escolha', opcoes: pares.map(([texto, boa]): OpcaoDoItem => ({ texto, boa })) })

/**
 * The photo is the answer itself, hence 'sempre' in place of the base setting.
 */
const foto: Fabrica = (secao, nome, extras) => itemPronto(secao, nome, { tipo: 'foto', foto: 'sempre', ...extras })

/**
 * Free text has no right or wrong option to choose, so it starts as not required and with an
 * optional photo; extras can tighten either.
 */
const texto: Fabrica = (secao, nome, extras) =>
  itemPronto(secao, nome, { tipo: 'texto', foto: 'opcional', obrigatorio: false, ...extras })

/**
 * "Regular" still counts as good, so of the three choices "Sujo" alone is a bad answer.
 */
const OPCOES_DE_LIMPEZA: readonly ParDeOpcao[] = [
  ['Limpo', true],
  ['Regular', true],
  ['Sujo', false],
]

/**
 * Spread into an item as its extras. Items that are critical but weigh less write both fields out,
 * as the key board does with a weight of 4.
 */
const CRITICO = { critico: true, peso: 5 }

/**
 * Order matters beyond display, since it decides the generated item ids. A new template needs its
 * own id and one of the listed categories, and its items must survive a second reading unchanged,
 * as the tests check.
 */
export const MODELOS_PRONTOS: readonly ModeloPronto[] = [
  {
    id: 'abertura-do-posto',
    nome: 'Abertura do posto de vigilância',
    categoria: 'Segurança',
    meta: 95,
    itens: [
      itemPronto('Passagem de serviço', 'Livro de ocorrências lido e assinado'),
      simNao('Passagem de serviço', 'Ficou alguma pendência do turno anterior?', 'nao', {
        ajuda: 'Se ficou, escreva qual e quem está cuidando dela.',
      }),
      itemPronto('Equipamentos', 'Rádio carregado e falando com a central', CRITICO),
      itemPronto('Equipamentos', 'Lanterna e colete em condição de uso'),
      itemPronto('Equipamentos', 'Câmeras e gravador ligados', { critico: true, peso: 4 }),
      itemPronto('Perímetro', 'Portões, cercas e fechaduras', CRITICO),
      itemPronto('Perímetro', 'Iluminação externa'),
      foto('Perímetro', 'Foto da portaria'),
      texto('Perímetro', 'O que mais chamou a atenção'),
    ],
  },
  {
    id: 'portaria-e-acesso',
    nome: 'Portaria e controle de acesso',
    categoria: 'Segurança',
    meta: 90,
    itens: [
      itemPronto('Acesso', 'Cancela e portão automático funcionando', { peso: 3 }),
      itemPronto('Acesso', 'Interfone e telefone da portaria'),
      simNao('Acesso', 'Todo visitante foi registrado na entrada?', 'sim', CRITICO),
      itemPronto('Acesso', 'Quadro de chaves conferido', { critico: true, peso: 4 }),
      itemPronto('Apresentação', 'Uniforme completo e crachá à vista'),
      itemPronto('Apresentação', 'Guarita limpa e em ordem'),
    ],
  },
  {
    id: 'ronda-noturna',
    nome: 'Fechamento e ronda noturna',
    categoria: 'Segurança',
    meta: 95,
    itens: [
      itemPronto('Fechamento', 'Portas e janelas trancadas', CRITICO),
      itemPronto('Fechamento', 'Alarme armado', CRITICO),
      simNao('Fechamento', 'Há alguém no prédio fora do horário?', 'nao'),
      itemPronto('Prevenção', 'Extintores no lugar e desimpedidos', { peso: 3 }),
      itemPronto('Prevenção', 'Saídas de emergência livres', CRITICO),
      medida('Prevenção', 'Pressão da rede de incêndio', [4, 10, 'bar']),
    ],
  },
  {
    id: 'limpeza-de-banheiros',
    nome: 'Limpeza de banheiros',
    categoria: 'Facilities',
    meta: 90,
    itens: [
      escolha('Limpeza', 'Piso', OPCOES_DE_LIMPEZA),
      escolha('Limpeza', 'Vasos e mictórios', OPCOES_DE_LIMPEZA),
      escolha('Limpeza', 'Pias e espelhos', OPCOES_DE_LIMPEZA),
      itemPronto('Reposição', 'Papel higiênico, papel toalha e sabonete', { peso: 3 }),
      itemPronto('Reposição', 'Lixeiras esvaziadas'),
      simNao('Instalações', 'Há vazamento ou entupimento?', 'nao', { peso: 3 }),
      foto('Instalações', 'Foto do banheiro pronto'),
    ],
  },
  {
    id: 'areas-comuns',
    nome: 'Limpeza das áreas comuns',
    categoria: 'Facilities',
    meta: 90,
    itens: [
      escolha('Entrada', 'Recepção e hall', OPCOES_DE_LIMPEZA),
      escolha('Entrada', 'Vidros e portas', OPCOES_DE_LIMPEZA),
      escolha('Circulação', 'Corredores e escadas', OPCOES_DE_LIMPEZA),
      escolha('Circulação', 'Elevadores', OPCOES_DE_LIMPEZA),
      itemPronto('Circulação', 'Piso molhado sinalizado', CRITICO),
      itemPronto('Copa', 'Copa limpa e lixo retirado'),
      itemPronto('Materiais', 'Produtos identificados e guardados', { peso: 3 }),
    ],
  },
  {
    id: 'supervisao-posto',
    nome: 'Supervisão do posto',
    categoria: 'Supervisão',
    meta: 90,
    itens: [
      itemPronto('Equipe', 'Todos os escalados estão no posto', CRITICO),
      itemPronto('Equipe', 'Uniforme, crachá e apresentação'),
      itemPronto('Equipe', 'A equipe conhece as ordens do posto', { peso: 3 }),
      itemPronto('Posto', 'Livro de ocorrências em dia'),
      itemPronto('Posto', 'Equipamentos e materiais em ordem', { peso: 3 }),
      itemPronto('Posto', 'Limpeza e organização'),
      escolha('Cliente', 'O que o cliente achou do serviço', [
        ['Satisfeito', true],
        ['Tem um pedido', true],
        ['Insatisfeito', false],
        ['Não encontrei ninguém', true],
      ]),
      texto('Cliente', 'O que ele pediu'),
    ],
  },
  {
    id: 'efetivo-e-documentos',
    nome: 'Efetivo e documentos da equipe',
    categoria: 'Supervisão',
    meta: 95,
    itens: [
      medida('Efetivo', 'Pessoas em serviço agora', [1, null, 'pessoas']),
      simNao('Efetivo', 'Alguém está dobrando o turno?', 'nao', { peso: 3 }),
      itemPronto('Documentos', 'Carteira profissional com cada vigilante', CRITICO),
      itemPronto('Documentos', 'Ordens do posto impressas e atualizadas'),
      itemPronto('Proteção', 'Equipamentos de proteção em uso', CRITICO),
    ],
  },
  {
    id: 'manutencao-predial',
    nome: 'Manutenção predial da semana',
    categoria: 'Manutenção',
    meta: 90,
    itens: [
      itemPronto('Elétrica', 'Quadros fechados e identificados', CRITICO),
      itemPronto('Elétrica', 'Lâmpadas e luzes de emergência'),
      itemPronto('Hidráulica', 'Bombas e registros sem vazamento', { peso: 3 }),
      medida('Hidráulica', 'Nível da caixa d’água', [50, 100, '%']),
      itemPronto('Climatização', 'Filtros do ar-condicionado limpos'),
      medida('Climatização', 'Temperatura da sala técnica', [18, 26, '°C']),
      foto('Registro', 'Foto da casa de máquinas'),
    ],
  },
  {
    id: 'gerador-e-bombas',
    nome: 'Gerador e bombas',
    categoria: 'Manutenção',
    meta: 95,
    itens: [
      medida('Gerador', 'Combustível no tanque', [50, 100, '%']),
      medida('Gerador', 'Tensão da bateria', [12, 14.8, 'V']),
      itemPronto('Gerador', 'Partida de teste', CRITICO),
      simNao('Gerador', 'Há vazamento de óleo ou combustível?', 'nao', CRITICO),
      itemPronto('Bombas', 'Bomba de incêndio em automático', CRITICO),
      texto('Registro', 'Horímetro e observações'),
    ],
  },
]
