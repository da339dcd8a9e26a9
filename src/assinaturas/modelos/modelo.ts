/*
 * Creates, checks and filters signature models. A new model starts from modeloEmBranco, which
 * applies the company's defaults; modeloDaBiblioteca lays a ready-made term over that same base.
 * errosDoModelo then gathers the general checks, those of the roles and those of the content, each
 * tied to the form field it concerns. Roles are linked to placed PDF fields by id, so ids must
 * stay unique within a model and a role cannot leave while fields still point to it.
 */
import { compararTexto, normalizarTexto } from '@/data/texto/basico'
import { textoCasa } from '@/data/ui/listas/busca'
import { camposMalEscritos } from '../campos/camposDoTexto'
import { DIAS_ENTRE_LEMBRETES, maximoDeSignatarios, PRAZO_EM_DIAS, ROTULOS_DOS_PAPEIS } from '../envelope/constantes'
import { problemasDoLembrete } from '../envelope/lembrete'
import { FATORES_DE_CONFIRMACAO } from '../envelope/provas'
import { contaComoSignatario } from '../envelope/situacao'
import { normalizarPasta } from '../organizar/pastas'
import type { AssinaturasConfig, ModeloDeAssinatura, PapelDoModelo } from '../tipos'
import { categoriaDoModelo, type ModeloDaBiblioteca } from './biblioteca'

export type DadosDoModelo = Omit<ModeloDeAssinatura, 'id'>

export const ROTULOS_DA_ORIGEM: Readonly<Record<PapelDoModelo['origem'], string>> = {
  colaborador: 'Colaborador da ficha',
  contato: 'Contato da agenda',
  remetente: 'Quem envia (eu)',
  livre: 'Qualquer pessoa',
  empresa: 'Setor da empresa',
}

/**
 * alteracoes is spread last, so it overrides any default, id included. The channels are copied so
 * that editing a role does not alter the settings' own array.
 */
export const papelPadrao = (
  { canaisPadrao, pedirCpfDeColaborador }: AssinaturasConfig,
  alteracoes: Partial<PapelDoModelo> = {},
): PapelDoModelo => ({
  id: 'p1',
  rotulo: 'Colaborador',
  ordem: 1,
  origem: 'colaborador',
  papel: 'assinar',
  setorId: null,
  canais: [...canaisPadrao],
  fatores: pedirCpfDeColaborador ? ['cpf'] : [],
  canalDoLink: 'email',
  rubricarTodas: false,
  ...alteracoes,
})

/**
 * One above the highest number in use: p1 and p3 give p4, without filling the gap, and an empty
 * list gives p1. An id with no number after its first character counts as 0.
 */
export const novoIdDePapel = (papeis: readonly PapelDoModelo[]): string =>
  `p${Math.max(0, ...papeis.map(({ id }) => Number(id.slice(1)) || 0)) + 1}`

/**
 * Starts with the 'aprovar' role that errosDosPapeis demands of a company role, and with no
 * sector, so the model stays invalid until one is chosen.
 */
export function novoPapelDaEmpresa(papeis: readonly PapelDoModelo[]): PapelDoModelo {
  const jaTem = papeis.filter(({ origem }) => origem === 'empresa').length
  return {
    id: novoIdDePapel(papeis),
    rotulo: jaTem ? `Pela empresa ${jaTem + 1}` : 'Pela empresa',
    ordem: papeis.length + 1,
    origem: 'empresa',
    papel: 'aprovar',
    setorId: null,
    canais: ['email'],
    fatores: [],
    canalDoLink: 'painel',
    rubricarTodas: false,
  }
}

export function modeloEmBranco(
  tipo: ModeloDeAssinatura['tipo'],
  config: AssinaturasConfig,
  autor: string,
): DadosDoModelo {
  // The lembrete key is added only when vezesPorDia is set; otherwise it is absent, and
  // errosDoModelo skips its checks.
  const { lembretePadrao } = config
  return {
    nome: '',
    descricao: '',
    tipo,
    modo: 'assinatura',
    pasta: '',
    etiquetas: [],
    papeis: [papelPadrao(config)],
    ordem: config.ordemPadrao,
    prazoDias: config.prazoDiasPadrao,
    lembreteACadaDias: config.lembreteACadaDiasPadrao,
    ...(lembretePadrao.vezesPorDia && { lembrete: { ...lembretePadrao } }),
    mensagem: config.mensagemPadrao,
    pdf: null,
    campos: [],
    texto: tipo === 'texto' ? { titulo: '', corpo: '' } : null,
    daBiblioteca: null,
    usos: 0,
    criadoPorNome: autor,
    ativo: true,
  }
}

/** Os termos que a empresa também assina, por quem os envia. */
const COM_A_EMPRESA = new Set(['banco-de-horas'])

export function modeloDaBiblioteca(termo: ModeloDaBiblioteca, config: AssinaturasConfig, autor: string): DadosDoModelo {
  const { id, nome, descricao, modo, categoria, titulo, corpo } = termo
  const empresa: Partial<PapelDoModelo> = {
    id: 'p2',
    rotulo: 'Empresa',
    ordem: 2,
    origem: 'remetente',
    fatores: [],
    canalDoLink: 'link',
  }
  // The second role uses 'remetente', not 'empresa', so the sender signs and no sector is
  // required. Two roles force the 'sequencial' order, with the employee as 1 and the company as 2.
  const papeis = [papelPadrao(config), ...(COM_A_EMPRESA.has(id) ? [papelPadrao(config, empresa)] : [])]
  return {
    ...modeloEmBranco('texto', config, autor),
    nome,
    descricao,
    modo,
    pasta: normalizarPasta(`Termos/${categoria}`) ?? '',
    papeis,
    ordem: papeis.length > 1 ? 'sequencial' : config.ordemPadrao,
    texto: { titulo, corpo },
    daBiblioteca: id,
  }
}

/**
 * Both ends are included. Text, fractions and NaN fail isInteger, so "30" is refused even between
 * 1 and 90.
 */
const entre = (valor: unknown, minimo: number, maximo: number): boolean =>
  Number.isInteger(valor) && (valor as number) >= minimo && (valor as number) <= maximo

export type CampoDoModelo =
  | 'nome'
  | 'modo'
  | 'prazoDias'
  | 'lembrete'
  | 'pasta'
  | 'papeis'
  | 'titulo'
  | 'corpo'
  | 'pdf'
  | `papel:${string}`
  | `setor:${string}`
/**
 * false means the check passed. Such entries stay in the lists returned here, so it is texto, not
 * the length of the list, that tells whether there is a problem.
 */
interface Erro {
  campo: CampoDoModelo
  texto: string | false
}

const dobrado = (texto: string): string => normalizarTexto(texto).trim()

function errosDosPapeis({ papeis }: DadosDoModelo): Erro[] {
  // Same positions as papeis. A repeat is reported on the later role only: in "Empresa",
  // "Testemunha", "Empresa" it is the third. Blank labels are left out, as they already have their
  // own message.
  const rotulos = papeis.map(({ rotulo }) => dobrado(rotulo))
  const doCampo = (texto: string | false): Erro => ({ campo: 'papeis', texto })
  const conhecidos = new Set<string>(FATORES_DE_CONFIRMACAO.map(({ chave }) => chave))
  return [
    doCampo(!papeis.length && 'O modelo precisa de ao menos um papel (quem assina).'),
    doCampo(papeis.length > maximoDeSignatarios && `No máximo ${maximoDeSignatarios} papéis por modelo.`),
    doCampo(
      papeis.length > 0 &&
        !papeis.some(contaComoSignatario) &&
        'Ao menos um papel tem de assinar ou responder (observador só recebe cópia).',
    ),
    ...papeis.map(
      ({ id, rotulo }): Erro => ({
        campo: `papel:${id}`,
        texto: rotulo.trim().length < 2 && 'Todo papel precisa de um nome ("Colaborador", "Empresa", "Testemunha 1").',
      }),
    ),
    ...papeis.map(
      ({ id }, i): Erro => ({
        campo: `papel:${id}`,
        texto:
          !!rotulos[i] &&
          rotulos.indexOf(rotulos[i]) < i &&
          'Dois papéis com o mesmo nome — diferencie ("Testemunha 1", "Testemunha 2").',
      }),
    ),
    ...papeis.flatMap(({ id, rotulo, papel, origem, setorId, fatores }) => {
      const daEmpresa = origem === 'empresa'
      const doPapel = (texto: string | false): Erro => ({ campo: `papel:${id}`, texto })
      return [
        doPapel(!Object.hasOwn(ROTULOS_DOS_PAPEIS, papel) && `${rotulo}: papel inválido.`),
        {
          campo: `setor:${id}` as const,
          texto: daEmpresa && !setorId && `${rotulo}: escolha o setor que assina pela empresa.`,
        },
        doPapel(daEmpresa && papel !== 'aprovar' && `${rotulo}: o papel da empresa assina "pela empresa".`),
        doPapel(fatores.some(fator => !conhecidos.has(fator)) && `${rotulo}: autenticação desconhecida.`),
      ]
    }),
  ]
}

function errosDoConteudo({ tipo, texto, pdf, campos, papeis }: DadosDoModelo): Erro[] {
  // The body needs 10 characters after trimming. Malformed fields are reported separately for
  // title and body, so each message lands beside its own input.
  if (tipo === 'texto')
    return [
      {
        campo: 'titulo',
        texto: !texto?.titulo.trim() && 'Dê um título ao documento (é o que aparece no topo do papel).',
      },
      { campo: 'corpo', texto: (texto?.corpo.trim().length ?? 0) < 10 && 'Escreva o texto do documento.' },
      ...camposMalEscritos(texto?.titulo ?? '').map((frase): Erro => ({ campo: 'titulo', texto: frase })),
      ...camposMalEscritos(texto?.corpo ?? '').map((frase): Erro => ({ campo: 'corpo', texto: frase })),
    ]
  // Past this point the model is a PDF one; an unknown type ends here with a single error.
  if (tipo !== 'pdf') return [{ campo: 'pdf', texto: 'Tipo de modelo inválido.' }]
  // Catches fields left behind by a removed role. The page check counts from 1, so a three-page
  // PDF accepts 1 to 3, and it waits until there is a PDF.
  const ids = new Set(papeis.map(({ id }) => id))
  return [
    !pdf?.caminho && 'Envie o PDF do modelo.',
    campos.some(({ papelId }) => !ids.has(papelId)) && 'Há campo posicionado para um papel que saiu do modelo.',
    !!pdf && campos.some(({ pagina }) => !entre(pagina, 1, pdf.paginas)) && 'Há campo numa página que o PDF não tem.',
  ].map((frase): Erro => ({ campo: 'pdf', texto: frase }))
}

/** O que impede salvar o modelo, na ordem em que se diz. */
export function errosDoModelo(modelo: DadosDoModelo): Erro[] {
  const { nome, prazoDias, lembreteACadaDias, lembrete, tipoDocumento, pasta } = modelo
  // De um registro estragado pode vir qualquer coisa.
  const modo: string = modelo.modo
  const { minimo, maximo } = PRAZO_EM_DIAS
  // Nothing stops at the first failure: each check runs, and the order of this array is the order
  // of the messages.
  return [
    { campo: 'nome', texto: nome.trim().length < 3 && 'Dê um nome ao modelo (3 letras ou mais).' },
    {
      campo: 'modo',
      texto: modo === 'espelho' && 'Espelho de ponto não vira modelo — ele sai do Ponto, calculado das batidas.',
    },
    {
      campo: 'modo',
      texto: modo !== 'assinatura' && modo !== 'ciencia' && 'Escolha se o documento pede assinatura ou ciência.',
    },
    {
      campo: 'prazoDias',
      texto: !entre(prazoDias, minimo, maximo) && `O prazo vai de ${minimo} a ${maximo} dias.`,
    },
    {
      campo: 'lembrete',
      texto:
        !entre(lembreteACadaDias, 0, DIAS_ENTRE_LEMBRETES.maximo) &&
        `Lembrete: de 0 (sem lembrete) a ${DIAS_ENTRE_LEMBRETES.maximo} dias.`,
    },
    ...(lembrete ? problemasDoLembrete(lembrete) : []).map((texto): Erro => ({ campo: 'lembrete', texto })),
    {
      campo: 'modo',
      texto:
        !!tipoDocumento &&
        !(tipoDocumento === 'contrato' && modo === 'assinatura') &&
        '"Contrato" só vale para documento de assinatura.',
    },
    {
      campo: 'pasta',
      texto: normalizarPasta(pasta) === null && 'A pasta tem nível demais (até 4) ou nome grande demais.',
    },
    ...errosDosPapeis(modelo),
    ...errosDoConteudo(modelo),
  ]
}

/**
 * The conditions add up, and the result is a new array, so sorting it leaves the caller's list
 * alone. Equal use counts are settled by name.
 */
export interface FiltroDeModelos {
  busca: string
  tipo: '' | ModeloDeAssinatura['tipo']
  /** "" são todas. */
  categoria: string
  /**
   * Switches between two lists instead of widening one: true gives only models with ativo false,
   * and false gives the rest, including those without the flag.
   */
  arquivados: boolean
}

/** Os mais usados primeiro. */
export const filtrarModelos = (
  modelos: readonly ModeloDeAssinatura[],
  { busca, tipo, categoria, arquivados }: FiltroDeModelos,
): ModeloDeAssinatura[] =>
  modelos
    .filter(
      modelo =>
        (modelo.ativo === false) === arquivados &&
        (!tipo || modelo.tipo === tipo) &&
        (!categoria || categoriaDoModelo(modelo) === categoria) &&
        textoCasa(busca, modelo.nome, modelo.descricao, modelo.pasta),
    )
    .sort((a, b) => b.usos - a.usos || compararTexto(a.nome, b.nome))
