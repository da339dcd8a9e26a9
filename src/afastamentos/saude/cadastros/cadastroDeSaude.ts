/*
 * Cleans what was typed or imported about health professionals and places of care, and turns it
 * into records ready to store or into phrases saying why it is refused. Values are cleaned first
 * and checked afterwards, so the checks judge what would really be stored. For professionals, one
 * reader feeds both the errors by field and the normalizer, so the two cannot disagree; places
 * share their error function in the same way. A professional's id is derived from council, state
 * and number, while a place leaves here without an id.
 */
import type { MedicoDoAtestado } from '@/afastamentos/tipos'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { ufValida } from '@/data/endereco/ufs'
import { soDigitos } from '@/data/texto/basico'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'

/**
 * Professionals and places are stored in this same collection; `especie` tells them apart.
 */
export const COLECAO_CADASTROS_SAUDE = 'cadastros_saude'

/** `afastamento`: quem tem esse registro assina atestado que tira a pessoa do trabalho. */
export const CONSELHOS_DE_SAUDE = [
  { valor: 'CRM', rotulo: 'CRM — médico', afastamento: true },
  { valor: 'CRO', rotulo: 'CRO — dentista', afastamento: true },
  { valor: 'RMS', rotulo: 'RMS — registro no Ministério da Saúde', afastamento: true },
  { valor: 'CRP', rotulo: 'CRP — psicólogo', afastamento: false },
  { valor: 'CREFITO', rotulo: 'CREFITO — fisioterapeuta', afastamento: false },
  { valor: 'COREN', rotulo: 'COREN — enfermagem', afastamento: false },
  { valor: 'CRN', rotulo: 'CRN — nutricionista', afastamento: false },
  { valor: 'CRFa', rotulo: 'CRFa — fonoaudiólogo', afastamento: false },
  { valor: 'OUTRO', rotulo: 'Outro conselho', afastamento: false },
] as const

export const TIPOS_DE_LOCAL_DE_SAUDE = [
  { valor: 'clinica', rotulo: 'Clínica' },
  { valor: 'hospital', rotulo: 'Hospital' },
  { valor: 'upa', rotulo: 'UPA / pronto-atendimento' },
  { valor: 'ubs', rotulo: 'Posto de saúde (UBS / clínica da família)' },
  { valor: 'consultorio', rotulo: 'Consultório' },
  { valor: 'laboratorio', rotulo: 'Laboratório' },
  { valor: 'medicina-trabalho', rotulo: 'Clínica de medicina do trabalho' },
  { valor: 'outro', rotulo: 'Outro' },
] as const

/**
 * Applied after blanks and repeats are removed; places past the limit are dropped without an
 * error.
 */
export const MAXIMO_DE_LOCAIS = 20

/** O tempo em que o profissional coordena o programa de saúde ocupacional de uma empresa. */
export interface PeriodoDoPcmso {
  empresaId: string
  de: Dia
  /**
   * Null while there is no end date; an end that is not an ISO day also becomes null.
   */
  ate: Dia | null
}

/** O id é o registro no conselho: por isso ninguém entra duas vezes. */
export interface ProfissionalDeSaude {
  id: string
  especie: 'profissional'
  nome: string
  conselho: string
  numero: string
  /**
   * Null for RMS, whose registration is not tied to a state.
   */
  uf: string | null
  especialidade: string | null
  rqe: string | null
  cpf: string | null
  locais: string[]
  telefone: string | null
  email: string | null
  pcmso: PeriodoDoPcmso[]
  ativo: boolean
  observacao: string | null
  /**
   * Filled with 'tela' by the normalizer when missing; criarProfissionalSeNaoExiste can leave it
   * out of the stored document.
   */
  origem?: 'tela' | 'importacao'
}

export interface LocalDeAtendimento {
  id: string
  especie: 'local'
  nome: string
  tipo: string
  cnes: string | null
  cidade: string | null
  uf: string | null
  telefone: string | null
  ativo: boolean
  observacao: string | null
}

export type CadastroDeSaude = ProfissionalDeSaude | LocalDeAtendimento

/**
 * Null and undefined become ''. The second trim is needed because the cut may fall just after a
 * space: 'Ana Luz' cut at 4 gives 'Ana ', then 'Ana'. Without `maximo` nothing is cut.
 */
const aparar = (texto: unknown, maximo?: number): string =>
  String(texto ?? '')
    .replace(/\s+/g, ' ')
    .trim()
    .slice(0, maximo)
    .trimEnd()

const soLetrasENumeros = (texto: unknown): string => String(texto ?? '').replace(/[^A-Za-z0-9]/g, '')
/**
 * Drops the fields whose check gave false. Phrases keep the order in which the fields are
 * declared, which matters to callers that show just the first one.
 */
const frasesDe = (erros: ErrosPorCampo): string[] => Object.values(erros).flatMap(frase => frase || [])

type Registro = Pick<ProfissionalDeSaude, 'conselho' | 'numero' | 'uf'>

/**
 * CRM, RJ and 12345X give 'p_CRM_RJ_12345X'; a null state becomes 'BR'. Underscores survive the
 * final replace because \W does not match them. Changing this format would give registrations
 * already stored a different id, and the duplicate check would miss them.
 */
const idDoProfissional = ({ conselho, uf, numero }: Registro): string =>
  `p_${conselho}_${uf || 'BR'}_${numero}`.replace(/\W/g, '')

export const registroNoConselho = ({ conselho, numero, uf }: Registro): string =>
  `${conselho} ${numero}${uf ? `/${uf}` : ''}`

export const rotuloDoProfissional = (profissional: ProfissionalDeSaude): string =>
  `${profissional.nome} — ${registroNoConselho(profissional)}${profissional.especialidade ? ` · ${profissional.especialidade}` : ''}`

/**
 * An unknown council gives false, so the answer is a refusal unless the list says otherwise.
 */
export const conselhoEmiteAfastamento = (conselho: unknown): boolean =>
  CONSELHOS_DE_SAUDE.some(({ valor, afastamento }) => afastamento && valor === conselho)

/**
 * Null when the council does not issue leave certificates, so callers must handle a professional
 * who cannot be the signer.
 */
export const medicoDoAtestado = ({ nome, conselho, numero, uf }: ProfissionalDeSaude): MedicoDoAtestado | null =>
  conselhoEmiteAfastamento(conselho) ? { nome, conselho, numero, uf: uf ?? null } : null

/**
 * Returns the cleaned values together with the errors, even when there are errors;
 * normalizarProfissional decides whether the values may be used.
 */
function lerProfissional(digitado: Partial<ProfissionalDeSaude>) {
  const { conselho = '', locais = [], pcmso: linhas = [] } = digitado
  const conhecido = CONSELHOS_DE_SAUDE.some(({ valor }) => valor === conselho)
  const nome = aparar(digitado.nome, 120)
  // '0012.345-x' becomes '12345X'. Leading zeros go so that the same registration typed with or
  // without them gets one id. The lookahead keeps the last character, so '000' becomes '0' instead
  // of an empty number that would be reported as missing.
  const numero = soLetrasENumeros(digitado.numero)
    .toUpperCase()
    .replace(/^0+(?=.)/, '')
    .slice(0, 12)
  // Two empty values with different meanings: null says no state applies (RMS) and passes, while
  // '' says the state is missing or unknown and is refused below.
  const uf = conselho === 'RMS' ? null : ufValida(digitado.uf)
  const cpf = soDigitos(digitado.cpf)
  const email = aparar(digitado.email).toLowerCase()
  // Lines without a company or a valid start are left out here, and the shorter length is what
  // raises the `pcmso` error below.
  const pcmso = linhas
    .filter(({ empresaId, de }) => empresaId && ehDiaIso(de))
    .map(({ empresaId, de, ate }) => ({ empresaId, de, ate: ehDiaIso(ate) ? ate : null }))
  // Each entry is a phrase or false. The state is asked for only once the council is known, since
  // the phrase names it. ISO days compare correctly as text: '2026-01-31' < '2026-02-01' is
  // refused as an end, while an end on the start day passes.
  const erros = {
    nome: nome.length < 3 && 'Escreva o nome do profissional como está no carimbo.',
    conselho: !conhecido && 'Escolha o conselho do registro (CRM, CRO…).',
    numero: !numero && 'Escreva o número do registro no conselho.',
    uf: conhecido && uf === '' && `Escolha a UF do ${conselho} — o registro é por estado.`,
    cpf: !!cpf && cpf.length !== 11 && 'O CPF tem 11 números (ou deixe em branco).',
    email: !!email && !/^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(email) && 'O e-mail não parece certo (ou deixe em branco).',
    pcmso:
      pcmso.length < linhas.length && 'No PCMSO, cada linha precisa da empresa e da data de início (ou tire a linha).',
    fimDoPcmso: pcmso.some(({ de, ate }) => ate && ate < de) && 'No PCMSO, o fim tem de ser depois do início.',
  }
  return { erros, conselho, locais, nome, numero, uf, cpf, email, pcmso }
}

export const errosDoProfissional = (digitado: Partial<ProfissionalDeSaude>) => lerProfissional(digitado).erros

/**
 * Gives either a record or at least one phrase, never both. Any `id` in the input is ignored and
 * computed again, which is how salvarProfissional notices a changed registration.
 */
export function normalizarProfissional(digitado: Partial<ProfissionalDeSaude>): {
  profissional: ProfissionalDeSaude | null
  erros: string[]
} {
  const { conselho, locais, nome, numero, uf, cpf, email, pcmso, ...lido } = lerProfissional(digitado)
  const erros = frasesDe(lido.erros)
  if (erros.length) return { profissional: null, erros }
  // Optional texts left empty are stored as null. A missing `ativo` counts as active; only an
  // explicit false deactivates.
  const profissional: ProfissionalDeSaude = {
    id: idDoProfissional({ conselho, uf, numero }),
    especie: 'profissional',
    nome,
    conselho,
    numero,
    uf,
    pcmso,
    especialidade: aparar(digitado.especialidade, 80) || null,
    rqe: soLetrasENumeros(digitado.rqe).slice(0, 12) || null,
    cpf: cpf || null,
    locais: [...new Set(locais.filter(Boolean))].slice(0, MAXIMO_DE_LOCAIS),
    telefone: aparar(digitado.telefone, 30) || null,
    email: email || null,
    ativo: digitado.ativo !== false,
    observacao: aparar(digitado.observacao, 300) || null,
    origem: digitado.origem ?? 'tela',
  }
  return { profissional, erros }
}

/**
 * CNES is optional, so zero digits pass as well as seven. The state is not checked here.
 */
export const errosDoLocal = (digitado: Partial<LocalDeAtendimento>) => ({
  nome: aparar(digitado.nome, 120).length < 3 && 'Escreva o nome do local de atendimento.',
  tipo:
    !TIPOS_DE_LOCAL_DE_SAUDE.some(({ valor }) => valor === digitado.tipo) &&
    'Escolha o tipo do local (clínica, hospital…).',
  cnes: ![0, 7].includes(soDigitos(digitado.cnes).length) && 'O CNES tem 7 números (ou deixe em branco).',
})

/**
 * An unknown state is stored as null instead of being refused: unlike a professional's, it is not
 * part of any id.
 */
export function normalizarLocalDeAtendimento(digitado: Partial<LocalDeAtendimento>): {
  local: Omit<LocalDeAtendimento, 'id'> | null
  erros: string[]
} {
  const { tipo = '' } = digitado
  const nome = aparar(digitado.nome, 120)
  const cnes = soDigitos(digitado.cnes)
  const erros = frasesDe(errosDoLocal(digitado))
  if (erros.length) return { local: null, erros }
  const local = {
    especie: 'local' as const,
    nome,
    tipo,
    cnes: cnes || null,
    cidade: aparar(digitado.cidade, 80) || null,
    uf: ufValida(digitado.uf) || null,
    telefone: aparar(digitado.telefone, 30) || null,
    ativo: digitado.ativo !== false,
    observacao: aparar(digitado.observacao, 300) || null,
  }
  return { local, erros }
}
