/*
 * Declares what each type of request asks, how long the company has to answer and whether files
 * are accepted. Small builders (`campo`, `opcao`, `texto`) fill in the repeated parts of a field,
 * and PEDIDOS_POR_TIPO assembles them. The portal's questions, the validation, the configuration
 * defaults and the example data all read that table, so a change here reaches all of them.
 */
import {
  type CampoDoPedido,
  type RespostaPronta,
  TIPOS_DE_PEDIDO,
  type TipoDeCampoDoPedido,
  type TipoDePedidoDoPortal,
} from './tipos'

/**
 * What the code defines for a type. `prazoDias` and `aceitaAnexo` are starting values that the
 * company's configuration may replace, except where TIPOS_SEMPRE_LIGADOS rules files out.
 */
export interface EspecieDePedido {
  rotulo: string
  campos: readonly CampoDoPedido[]
  /** Basta que um deles esteja preenchido. */
  umDe?: readonly string[]
  /**
   * Counted in working days when the deadline is computed with somarDiasUteis.
   */
  prazoDias: number
  aceitaAnexo: boolean
}

type Opcoes = readonly (readonly [id: string, nome: string])[]
type Resto = Partial<Pick<CampoDoPedido, 'obrigatorio' | 'ajuda'>>

/**
 * Optional unless told otherwise. `resto` is spread last, so it wins over the default.
 */
const campo = (chave: string, rotulo: string, tipo: TipoDeCampoDoPedido, resto: Resto = {}): CampoDoPedido => ({
  chave,
  rotulo,
  tipo,
  obrigatorio: false,
  ...resto,
})
/**
 * Choices are required by default, the reverse of `campo`, and `resto` can still undo that. The
 * pairs become objects with `id`, which is stored, and `nome`, which is shown.
 */
const opcao = (chave: string, rotulo: string, opcoes: Opcoes, resto: Resto = {}): CampoDoPedido => ({
  ...campo(chave, rotulo, 'opcao', { obrigatorio: true, ...resto }),
  opcoes: opcoes.map(([id, nome]) => ({ id, nome })),
})
/**
 * The key is fixed as `texto`, so a type can have just one such field; a second would overwrite
 * the first answer. It is required unless SE_QUISER or similar is passed.
 */
const texto = (rotulo: string, resto: Resto = {}): CampoDoPedido =>
  campo('texto', rotulo, 'texto', { obrigatorio: true, ...resto })

const SE_QUISER = { obrigatorio: false }
const OBRIGATORIO = { obrigatorio: true }

/** Da lista do que está com a pessoa, ou por escrito. */
const MATERIAL = [campo('material', 'Material', 'material'), campo('item', 'Se não está na lista, qual é?', 'linha')]
/**
 * Must repeat the keys in MATERIAL. Both fields are optional one by one, and it is `umDe` that
 * makes validarDadosDoPedido demand at least one. The first key is where the error is shown.
 */
const UM_MATERIAL = ['material', 'item']

/**
 * The order of `campos` is the order of the questions, of the validation and of the lines shown
 * later. The text comes last in each type because the rule that may excuse it sees just the
 * earlier answers. Keys and option ids are stored with the request: after renaming a key,
 * linhasDosDados no longer shows the old answer, and after renaming an option id it shows the raw
 * id. Being a full Record, the table won't compile if a type is missing.
 */
export const PEDIDOS_POR_TIPO: Readonly<Record<TipoDePedidoDoPortal, EspecieDePedido>> = {
  duvida: {
    rotulo: 'Dúvida',
    campos: [
      opcao('assunto', 'Sobre o quê', [
        ['documento', 'Documento'],
        ['ferias', 'Férias'],
        ['beneficio', 'Vale ou benefício'],
        ['escala', 'Escala'],
        ['outro', 'Outro assunto'],
      ]),
      campo('sobre', 'Do que se trata', 'linha'),
      texto('Conte o que você precisa'),
    ],
    prazoDias: 3,
    aceitaAnexo: true,
  },
  pagamento: {
    rotulo: 'Pagamento',
    campos: [
      campo('mes', 'De que mês', 'mes', OBRIGATORIO),
      opcao('problema', 'O que aconteceu', [
        ['nao_caiu', 'Não caiu na conta'],
        ['a_menos', 'Veio menos do que eu esperava'],
        ['desconto', 'Não entendi um desconto'],
        ['hora_extra', 'Faltou hora extra ou adicional'],
        ['outro', 'Outra coisa'],
      ]),
      texto('Conte o que você viu'),
    ],
    prazoDias: 3,
    aceitaAnexo: true,
  },
  ponto_esquecido: {
    rotulo: 'Batida que faltou',
    campos: [
      campo('dia', 'Dia', 'dia', OBRIGATORIO),
      campo('horarios', 'Horários', 'horas', { obrigatorio: true, ajuda: 'Os que faltaram. Exemplo: 07:00, 19:00.' }),
      texto('O que aconteceu', SE_QUISER),
    ],
    prazoDias: 3,
    aceitaAnexo: true,
  },
  vale_cartao: {
    rotulo: 'Cartão de vale que não funciona',
    campos: [
      opcao('vale', 'Qual cartão', [
        ['VT', 'Vale-transporte'],
        ['VR', 'Vale-refeição'],
        ['VA', 'Vale-alimentação'],
      ]),
      opcao('problema', 'O que aconteceu', [
        ['nao_passa', 'Não passa'],
        ['sem_saldo', 'Está sem saldo'],
        ['perdi', 'Perdi ou foi levado'],
        ['nao_recebi', 'Ainda não recebi'],
      ]),
      texto('Quer contar mais?', SE_QUISER),
    ],
    prazoDias: 2,
    aceitaAnexo: true,
  },
  documento: {
    rotulo: 'Documento que a empresa emite',
    campos: [
      opcao('qual', 'Qual documento', [
        ['vinculo', 'Declaração de que trabalho aqui'],
        ['rendimentos', 'Informe de rendimentos'],
        ['contracheque', 'Contracheque antigo'],
        ['ppp', 'Perfil profissiográfico (PPP)'],
        ['outro', 'Outro'],
      ]),
      texto('Para que você precisa', { obrigatorio: false, ajuda: 'Ajuda o RH a fazer o papel certo.' }),
    ],
    prazoDias: 5,
    aceitaAnexo: false,
  },
  uniforme_troca: {
    rotulo: 'Troca de uniforme ou equipamento',
    campos: [
      ...MATERIAL,
      opcao('motivo', 'Por que trocar', [
        ['tamanho', 'O tamanho não serve'],
        ['gasto', 'Está gasto'],
        ['defeito', 'Veio com defeito'],
      ]),
      campo('tamanho', 'Tamanho de que você precisa', 'linha'),
      texto('Quer contar mais?', SE_QUISER),
    ],
    umDe: UM_MATERIAL,
    prazoDias: 5,
    aceitaAnexo: true,
  },
  material_perda: {
    rotulo: 'Material perdido ou levado',
    campos: [
      ...MATERIAL,
      campo('dia', 'Quando foi', 'dia', OBRIGATORIO),
      texto('Conte como foi', { obrigatorio: true, ajuda: 'Se houve roubo ou furto, mande o boletim de ocorrência.' }),
    ],
    umDe: UM_MATERIAL,
    prazoDias: 5,
    aceitaAnexo: true,
  },
  perda_do_celular: {
    rotulo: 'Celular perdido',
    campos: [texto('O que aconteceu', SE_QUISER)],
    prazoDias: 1,
    aceitaAnexo: false,
  },
  conferencia_material: {
    rotulo: 'Conferência de material',
    campos: [
      campo('material', 'Material', 'material', OBRIGATORIO),
      opcao('confere', 'Está com você, como está escrito?', [
        ['sim', 'Sim, confere'],
        ['nao', 'Não está certo'],
      ]),
      texto('O que não está certo', SE_QUISER),
    ],
    prazoDias: 5,
    aceitaAnexo: false,
  },
}

/**
 * configDoTipo keeps these on whatever the company stored, and refuses files for them even if the
 * stored setting or the table says otherwise.
 */
export const TIPOS_SEMPRE_LIGADOS: ReadonlySet<TipoDePedidoDoPortal> = new Set([
  'perda_do_celular',
  'conferencia_material',
])

/**
 * The list is widened to `unknown` so that `includes` takes a value of any type. This is the guard
 * to use before indexing PEDIDOS_POR_TIPO with something read from outside.
 */
export const ehTipoDePedido = (valor: unknown): valor is TipoDePedidoDoPortal =>
  (TIPOS_DE_PEDIDO as readonly unknown[]).includes(valor)

/**
 * An unrecognised type still gets a readable name instead of an error.
 */
export const nomeDoTipo = (tipo: unknown): string => (ehTipoDePedido(tipo) ? PEDIDOS_POR_TIPO[tipo].rotulo : 'Pedido')

/** Valem enquanto a empresa não escreve as suas. */
export const RESPOSTAS_PADRAO: Readonly<Partial<Record<TipoDePedidoDoPortal, readonly RespostaPronta[]>>> = {
  ponto_esquecido: [
    { id: 'r1', titulo: 'Batida lançada', texto: 'Lançamos a batida que faltou. Ela aparece no seu ponto.' },
    {
      id: 'r2',
      titulo: 'Não deu para confirmar',
      texto: 'Não deu para confirmar este horário com o posto. Se tiver como mostrar, responda com uma foto.',
    },
  ],
  pagamento: [
    { id: 'r1', titulo: 'Acerto no próximo', texto: 'Você tem razão. A diferença vem no próximo pagamento.' },
  ],
  vale_cartao: [
    { id: 'r1', titulo: 'Segunda via pedida', texto: 'Pedimos outro cartão à operadora. Avisamos quando chegar.' },
  ],
  uniforme_troca: [
    { id: 'r1', titulo: 'Separado', texto: 'O seu material está separado. Passe no almoxarifado para trocar.' },
  ],
}
