/*
 * Defines the operating plan of a contract and the rules for reading, filling, checking and
 * revising it. Stored data enters as unknown through `planoDoContrato`, which hands each list to
 * its item reader and replaces bad values with defaults, so the rest of the code can rely on the
 * declared types. `completarPlanoPeloModelo` and `revisarPlano` return new plans and leave the
 * ones they receive untouched. The item readers also serve as makers of blank items, both for the
 * form and for the items taken from a model.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import { ehDiaIso } from '@/data/calendario/dias'
import { aparado } from '@/data/texto/basico'
import { numero, umDe } from '@/frota/regras/valores'
import type { ModeloDeOrdem } from './modelosDeOrdem'

/**
 * The keys are what a contract stores and the values are what people read. A label can be reworded
 * freely, but a renamed key makes stored items fall back to the reader's default.
 */
export const PERIODICIDADES = {
  diaria: 'Diária',
  semanal: 'Semanal',
  quinzenal: 'Quinzenal',
  mensal: 'Mensal',
  trimestral: 'Trimestral',
  semestral: 'Semestral',
  anual: 'Anual',
} as const
export const FORNECEDORES = { contratada: 'A empresa', contratante: 'O cliente' } as const
export const TIPOS_DE_EPI = { epi: 'EPI', uniforme: 'Uniforme' } as const
export const MOMENTOS_DA_ROTINA = {
  inicio: 'Ao assumir o posto',
  durante: 'Durante o turno',
  fim: 'Ao passar o posto',
} as const
export const PAPEIS_DO_CONTATO = {
  gestor: 'Gestor do contrato',
  fiscal: 'Fiscal ou síndico',
  portaria: 'Portaria ou zeladoria',
  emergencia: 'Emergência',
  outro: 'Outro',
} as const

/**
 * In the plan's items, null in a number means it was not given, which differs from 0; a blank text
 * is an empty string and is not null.
 */
export interface MaterialDoPlano {
  id: string
  nome: string
  quantidade: number | null
  unidade: string
  periodicidade: keyof typeof PERIODICIDADES
  fornece: keyof typeof FORNECEDORES
  observacao: string
  estoqueMinimo: number | null
}

export interface EquipamentoDoPlano {
  id: string
  nome: string
  quantidade: number | null
  fornece: keyof typeof FORNECEDORES
  observacao: string
}

export interface EpiDoPlano {
  id: string
  nome: string
  tipo: keyof typeof TIPOS_DE_EPI
  porPessoa: number | null
  trocaMeses: number | null
  /** O certificado de aprovação do equipamento. */
  ca: string
  /**
   * Limits the item to one function of the team. When filled, the printed order adds it after the
   * name; when blank, the item is printed with no such limit.
   */
  funcao: string
}

export interface AtividadeDaRotina {
  id: string
  momento: keyof typeof MOMENTOS_DA_ROTINA
  horario: string
  atividade: string
  funcao: string
}

export interface EtapaDaImplantacao {
  id: string
  etapa: string
  responsavel: keyof typeof FORNECEDORES
  /**
   * An ISO day, or empty when no date was set.
   */
  prazo: string
  feita: boolean
}

export interface ContatoDoPlano {
  id: string
  nome: string
  papel: keyof typeof PAPEIS_DO_CONTATO
  telefone: string
  email: string
  horario: string
}

/** O campo `planoOperacional` do contrato. */
export interface PlanoOperacional {
  /** Nulo enquanto ninguém disse. */
  materialAplica: boolean | null
  material: MaterialDoPlano[]
  equipamentos: EquipamentoDoPlano[]
  epis: EpiDoPlano[]
  rotina: AtividadeDaRotina[]
  implantacao: EtapaDaImplantacao[]
  contatos: ContatoDoPlano[]
  sla: {
    respostaHoras: number | null
    /** Em quanto tempo se cobre uma falta. */
    coberturaFaltaMin: number | null
    /**
     * Empty means nothing was agreed, which is why the type allows a value outside the table.
     */
    supervisao: keyof typeof PERIODICIDADES | ''
    relatorio: keyof typeof PERIODICIDADES | ''
  }
  supervisorNome: string
  supervisorTelefone: string
  plantaoTelefone: string
  regrasDoCliente: string
  prevencao: string
  emergencia: string
  riscos: string[]
  documentosExigidos: string[]
  treinamentos: string[]
  indicadores: string[]
  /**
   * Zero until the first recorded change; `revisarPlano` raises it by one each time.
   */
  revisao: number
  /**
   * Oldest first, because new entries are appended. `mudou` holds the part names of
   * `PARTES_DO_PLANO` as text, so renaming a part does not alter past entries.
   */
  revisoes: { revisao: number; em: string; por: string; mudou: string[] }[]
}

/**
 * Accepts the value only if it is a key of the table. The fallback has a type of its own so that
 * it can be a key, such as 'mensal', or the empty string used by the deadlines.
 */
const chave = <T extends object, P>(tabela: T, valor: unknown, padrao: P) =>
  umDe(valor, Object.keys(tabela) as Extract<keyof T, string>[], padrao)
/**
 * A stored id is kept, so an item stays the same across readings; a new one is made only when it
 * is missing or blank.
 */
const idDe = ({ id }: Record<string, unknown>): string => aparado(id) || novoId()

/** Cada item como se guarda; sem argumento, um em branco. */
export function materialDoPlano(valor: unknown = {}): MaterialDoPlano {
  const cru = comoMapa(valor)
  return {
    id: idDe(cru),
    nome: aparado(cru.nome),
    quantidade: numero(cru.quantidade),
    unidade: aparado(cru.unidade),
    periodicidade: chave(PERIODICIDADES, cru.periodicidade, 'mensal'),
    fornece: chave(FORNECEDORES, cru.fornece, 'contratada'),
    observacao: aparado(cru.observacao),
    estoqueMinimo: numero(cru.estoqueMinimo),
  }
}

export function equipamentoDoPlano(valor: unknown = {}): EquipamentoDoPlano {
  const cru = comoMapa(valor)
  return {
    id: idDe(cru),
    nome: aparado(cru.nome),
    quantidade: numero(cru.quantidade),
    fornece: chave(FORNECEDORES, cru.fornece, 'contratada'),
    observacao: aparado(cru.observacao),
  }
}

/**
 * An unknown kind such as 'chapéu' is read as 'epi', keeping the item instead of losing it.
 */
export function epiDoPlano(valor: unknown = {}): EpiDoPlano {
  const cru = comoMapa(valor)
  return {
    id: idDe(cru),
    nome: aparado(cru.nome),
    tipo: chave(TIPOS_DE_EPI, cru.tipo, 'epi'),
    porPessoa: numero(cru.porPessoa),
    trocaMeses: numero(cru.trocaMeses),
    ca: aparado(cru.ca),
    funcao: aparado(cru.funcao),
  }
}

export function atividadeDaRotina(valor: unknown = {}): AtividadeDaRotina {
  const cru = comoMapa(valor)
  return {
    id: idDe(cru),
    momento: chave(MOMENTOS_DA_ROTINA, cru.momento, 'durante'),
    horario: aparado(cru.horario),
    atividade: aparado(cru.atividade),
    funcao: aparado(cru.funcao),
  }
}

/**
 * Only a real `true` marks a step as done: 'sim' is read as false. A date in another form, such as
 * '12/03', is emptied and not converted.
 */
export function etapaDaImplantacao(valor: unknown = {}): EtapaDaImplantacao {
  const cru = comoMapa(valor)
  return {
    id: idDe(cru),
    etapa: aparado(cru.etapa),
    responsavel: chave(FORNECEDORES, cru.responsavel, 'contratada'),
    prazo: ehDiaIso(cru.prazo) ? cru.prazo : '',
    feita: cru.feita === true,
  }
}

export function contatoDoPlano(valor: unknown = {}): ContatoDoPlano {
  const cru = comoMapa(valor)
  return {
    id: idDe(cru),
    nome: aparado(cru.nome),
    papel: chave(PAPEIS_DO_CONTATO, cru.papel, 'outro'),
    telefone: aparado(cru.telefone),
    email: aparado(cru.email),
    horario: aparado(cru.horario),
  }
}

/**
 * Cleans each entry first and judges it afterwards, so a null entry becomes a blank item and is
 * then dropped. `fica` returns the text that justifies keeping the item, and an empty one discards
 * it.
 */
const ler = <T>(valor: unknown, item: (cru: unknown) => T, fica: (item: T) => string): T[] =>
  comoLista(valor).map(item).filter(fica)

const textosDe = (valor: unknown): string[] =>
  comoLista(valor)
    .map(valor => aparado(valor))
    .filter(Boolean)

/**
 * Something that is not an object, such as the text 'rápido', yields deadlines with nothing
 * agreed.
 */
function slaDoPlano(valor: unknown): PlanoOperacional['sla'] {
  const { respostaHoras, coberturaFaltaMin, supervisao, relatorio } = comoMapa(valor)
  return {
    respostaHoras: numero(respostaHoras),
    coberturaFaltaMin: numero(coberturaFaltaMin),
    supervisao: chave(PERIODICIDADES, supervisao, ''),
    relatorio: chave(PERIODICIDADES, relatorio, ''),
  }
}

/** Os contratos mais antigos só têm o material, digitado numa lista. */
const materialDigitado = (texto: unknown) =>
  aparado(texto)
    .split(/[\n;]/)
    .map(linha => ({ nome: linha.trim().replace(/^[-•*]/, '') }))

/**
 * Accepts the contract's two sources, the structured plan and the older material field, and
 * returns a complete plan even from an empty object. The blank rows a person adds in the form are
 * dropped here too, since each list keeps only items with their main text; a contact may instead
 * be identified by phone or e-mail.
 */
export function planoDoContrato({
  planoOperacional,
  material,
}: {
  planoOperacional?: unknown
  material?: unknown
}): PlanoOperacional {
  const plano = comoMapa(planoOperacional)
  const { utiliza, lista: digitado } = comoMapa(material)
  // The plan's answer comes before the older one. The search is for a boolean and not for a truthy
  // value, so a false in the plan wins over a true in `utiliza`; with neither, the question stays
  // open as null.
  const materialAplica = [plano.materialAplica, utiliza].find(valor => typeof valor === 'boolean') ?? null
  // The typed list is used only while the plan has no list of its own. An empty array counts as a
  // list, so material that was deliberately cleared does not return from the old text.
  const itens = plano.material ?? (materialAplica ? materialDigitado(digitado) : [])
  // The revision number is cut to a whole number and never falls below zero: 2.7 becomes 2.
  // History entries need a number above zero to be kept.
  return {
    materialAplica,
    material: ler(itens, materialDoPlano, ({ nome }) => nome),
    equipamentos: ler(plano.equipamentos, equipamentoDoPlano, ({ nome }) => nome),
    epis: ler(plano.epis, epiDoPlano, ({ nome }) => nome),
    rotina: ler(plano.rotina, atividadeDaRotina, ({ atividade }) => atividade),
    implantacao: ler(plano.implantacao, etapaDaImplantacao, ({ etapa }) => etapa),
    contatos: ler(plano.contatos, contatoDoPlano, ({ nome, telefone, email }) => nome || telefone || email),
    sla: slaDoPlano(plano.sla),
    supervisorNome: aparado(plano.supervisorNome),
    supervisorTelefone: aparado(plano.supervisorTelefone),
    plantaoTelefone: aparado(plano.plantaoTelefone),
    regrasDoCliente: aparado(plano.regrasDoCliente),
    prevencao: aparado(plano.prevencao),
    emergencia: aparado(plano.emergencia),
    riscos: textosDe(plano.riscos),
    documentosExigidos: textosDe(plano.documentosExigidos),
    treinamentos: textosDe(plano.treinamentos),
    indicadores: textosDe(plano.indicadores),
    revisao: Math.max(0, Math.trunc(numero(plano.revisao) ?? 0)),
    revisoes: comoLista(plano.revisoes)
      .map(comoMapa)
      .map(({ revisao, em, por, mudou }) => ({
        revisao: numero(revisao) ?? 0,
        em: aparado(em),
        por: aparado(por),
        mudou: textosDe(mudou),
      }))
      .filter(({ revisao }) => revisao > 0),
  }
}

/**
 * The revision fields are left out because they record the comparison and are not part of it. A
 * field added to the plan must also be listed in `PARTES_DO_PLANO`; the types do not require it,
 * and without it an edit to that field alone would not count as a change.
 */
type Parte = Exclude<keyof PlanoOperacional, 'revisao' | 'revisoes'>

/** As partes do plano, com o nome que a revisão lhes dá. */
const PARTES_DO_PLANO: readonly [nome: string, ...Parte[]][] = [
  ['Material', 'materialAplica', 'material'],
  ['Equipamentos', 'equipamentos'],
  ['EPI e uniforme', 'epis'],
  ['Rotina', 'rotina'],
  ['Implantação', 'implantacao'],
  ['Contatos', 'contatos', 'supervisorNome', 'supervisorTelefone', 'plantaoTelefone'],
  ['Prazos de atendimento', 'sla'],
  ['Regras do cliente', 'regrasDoCliente'],
  ['Riscos, prevenção e emergência', 'riscos', 'prevencao', 'emergencia'],
  ['Documentos e treinamentos', 'documentosExigidos', 'treinamentos'],
  ['Indicadores', 'indicadores'],
]

/** Os ids dos itens nascem na leitura: não dizem nada. */
const semIds = (plano: PlanoOperacional, partes: readonly Parte[]): string =>
  JSON.stringify(
    partes.map(parte => plano[parte]),
    (campo, valor) => (campo === 'id' ? undefined : valor),
  )

/** O plano novo, com mais uma revisão quando difere do anterior. */
export function revisarPlano(
  antes: PlanoOperacional,
  novo: PlanoOperacional,
  por: string,
  em: string,
): PlanoOperacional {
  // Compares each part as JSON text, so the order of a list matters: moving a routine step up
  // counts as a change to 'Rotina'. A part with several fields is named once, however many of them
  // differ.
  const mudou = PARTES_DO_PLANO.flatMap(([nome, ...partes]) =>
    semIds(antes, partes) === semIds(novo, partes) ? [] : nome,
  )
  // Returning the very object received lets callers tell by identity that nothing changed.
  if (!mudou.length) return antes
  // Counts on from the previous plan and ignores the number carried by `novo`, and the history
  // below is taken from `antes` for the same reason. From revision 2, the result is 3 with one
  // more entry.
  const revisao = antes.revisao + 1
  return { ...novo, revisao, revisoes: [...antes.revisoes, { revisao, em, por, mudou }] }
}

type EtapaPadrao = Pick<EtapaDaImplantacao, 'etapa' | 'responsavel'>

/**
 * Default steps carry no date and are not done; `etapaDaImplantacao` fills both in and gives each
 * step an id.
 */
const ETAPAS_DA_IMPLANTACAO: readonly EtapaPadrao[] = [
  { etapa: 'Visita ao local e levantamento dos riscos', responsavel: 'contratada' },
  { etapa: 'Lista de regras e contatos do cliente', responsavel: 'contratante' },
  { etapa: 'Seleção e documentação da equipe', responsavel: 'contratada' },
  { etapa: 'Entrega de uniforme, EPI e material', responsavel: 'contratada' },
  { etapa: 'Liberação de acessos e do espaço da equipe', responsavel: 'contratante' },
  { etapa: 'Treinamento da equipe no posto', responsavel: 'contratada' },
  { etapa: 'Início da operação com o supervisor', responsavel: 'contratada' },
]

/**
 * The listed verbs count only at the start of the instruction, while the phrase after the bar
 * counts anywhere in it. The pattern for the end of the shift works the same way.
 */
const EH_DO_INICIO = /^(assumir|apresentar-se|chegar)|ao assumir/i
const EH_DO_FIM = /^(passar|guardar|entregar)|quem rende/i

/**
 * Wording decides before position, and a start phrase wins if both patterns match. Failing both,
 * the first of several instructions opens the shift; with six plain ones, the first is 'inicio'
 * and the other five 'durante'. A single plain instruction stays 'durante'.
 */
function momentoDaInstrucao(instrucao: string, posicao: number, total: number): AtividadeDaRotina['momento'] {
  if (EH_DO_INICIO.test(instrucao)) return 'inicio'
  if (EH_DO_FIM.test(instrucao)) return 'fim'
  return posicao === 0 && total > 1 ? 'inicio' : 'durante'
}

/**
 * Matches anywhere in the name, in any case and with or without the cedilla. A name that matches
 * nothing is classed as 'epi'.
 */
const EH_UNIFORME = /uniform|crach|cal[cç]ado|camisa|cal[cç]a|jaqueta|bota/i

/**
 * The default is a function so that its items, and their new ids, are created only when the list
 * is really empty.
 */
const seVazia = <T>(atual: T[], padrao: () => T[]): T[] => (atual.length ? atual : padrao())

/** Preenche o que está em branco com o que o serviço costuma pedir; o que já se escreveu fica. */
export function completarPlanoPeloModelo(
  plano: PlanoOperacional,
  modelo: Pick<ModeloDeOrdem, 'instrucoes' | 'epis' | 'materiais' | 'riscos' | 'sla'>,
  etapas: readonly EtapaPadrao[] = ETAPAS_DA_IMPLANTACAO,
): PlanoOperacional {
  const { instrucoes, epis, materiais, riscos, sla } = modelo
  // A list is either kept whole or filled whole: one risk already written means none of the
  // model's risks are added. Material is skipped only on an explicit false; while the answer is
  // null the list is filled but the question itself stays open. For the deadlines only the
  // response time comes from the model, and only when it is above zero and the plan has none.
  return {
    ...plano,
    rotina: seVazia(plano.rotina, () =>
      instrucoes.map((atividade, i) =>
        atividadeDaRotina({ atividade, momento: momentoDaInstrucao(atividade, i, instrucoes.length) }),
      ),
    ),
    epis: seVazia(plano.epis, () =>
      epis.map(nome => epiDoPlano({ nome, tipo: EH_UNIFORME.test(nome) ? 'uniforme' : 'epi', porPessoa: 1 })),
    ),
    material: seVazia(plano.material, () =>
      plano.materialAplica === false ? [] : materiais.map(nome => materialDoPlano({ nome })),
    ),
    implantacao: seVazia(plano.implantacao, () => etapas.map(etapaDaImplantacao)),
    riscos: seVazia(plano.riscos, () => [...riscos]),
    sla: {
      ...plano.sla,
      respostaHoras: plano.sla.respostaHoras ?? (sla.respostaHoras > 0 ? sla.respostaHoras : null),
    },
  }
}

export interface PendenciaDoPlano {
  secao: 'material' | 'epi' | 'rotina' | 'contatos' | 'riscos' | 'sla'
  texto: string
}

export function pendenciasDoPlano(plano: PlanoOperacional): PendenciaDoPlano[] {
  const { materialAplica, material, epis, rotina, contatos, plantaoTelefone, riscos, sla } = plano
  // Either the on-call phone or a contact in the emergency role is enough.
  const emergencia = plantaoTelefone || contatos.some(({ papel }) => papel === 'emergencia')
  // Rows pair a section with a condition and a message, and their order is the order shown to the
  // person. The first two cannot hold together: null asks the question, true with an empty list
  // asks for items, and false raises neither. One deadline of the two is enough to settle the last
  // row.
  const falta: [PendenciaDoPlano['secao'], boolean, string][] = [
    ['material', materialAplica === null, 'Diga se o contrato aplica material.'],
    ['material', !!materialAplica && !material.length, 'O contrato aplica material e a lista está vazia.'],
    ['epi', !epis.length, 'Liste o EPI e o uniforme da equipe.'],
    ['rotina', !rotina.length, 'Escreva a rotina, passo a passo.'],
    ['contatos', !contatos.length, 'Cadastre ao menos um contato no cliente.'],
    ['contatos', !emergencia, 'Falta o telefone de emergência ou do plantão.'],
    ['riscos', !riscos.length, 'Liste os riscos da atividade no posto.'],
    ['sla', !sla.respostaHoras && !sla.coberturaFaltaMin, 'Combine os prazos de atendimento (SLA).'],
  ]
  return falta.flatMap(([secao, falta, texto]) => (falta ? { secao, texto } : []))
}
