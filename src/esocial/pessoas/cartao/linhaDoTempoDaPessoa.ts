/*
 * Turns a person's eSocial events into a timeline, oldest first. Events of the current ambiente
 * are filtered, each code is translated by its FATOS entry into a group, a title and a date, and
 * the result is sorted by that date, then by version and code.
 */
import type { AmbienteDoEsocial } from '@/cadastro/esocial/ambiente'
import { FERIAS } from '@/cadastro/esocial/codigosDeAfastamento'
import { diaNoFuso } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { doAmbiente, type EntradaDaPessoa, type EventoDaPessoa } from '../vinculo'

type Grupo = 'admissao' | 'alteracao' | 'afastamento' | 'desligamento' | 'exclusao' | 'outro'
type Fato = [grupo: Grupo, titulo: string, quando?: string]

/**
 * Wraps a formatted day in text, or gives '' when there is no day, so titles can append it without
 * leaving a dangling preposition.
 */
const com = (dia: string | undefined, antes: string, depois = '') => (dia ? `${antes}${diaBr(dia)}${depois}` : '')

/**
 * With a start, the item is dated by it and reads "de … a …", or "desde …, sem término informado"
 * when no end came. With only an end, it is a "Término de afastamento" dated by that end. With
 * neither, the title is plain and the date is left to the caller.
 */
function afastamento({ inicio, fim }: EntradaDaPessoa): Fato {
  const de = inicio?.dtIniAfast
  const ate = fim?.dtTermAfast
  const motivo = inicio?.codMotAfast
  if (!de) return ['afastamento', com(ate, 'Término de afastamento em ') || 'Afastamento', ate]
  const tipo = motivo === FERIAS ? 'Férias' : `Afastamento${motivo ? ` (motivo ${motivo})` : ''}`
  return ['afastamento', tipo + (com(ate, ` de ${diaBr(de)} a `) || com(de, ' desde ', ', sem término informado')), de]
}

const FATOS: Readonly<Record<string, (entrada: EntradaDaPessoa) => Fato>> = {
  'S-2200': ({ contrato }) => ['admissao', `Admissão${com(contrato?.dtAdm, ' em ')}`, contrato?.dtAdm],
  'S-2205': ({ dtAlteracao: dia }) => ['alteracao', `Dados pessoais${com(dia, ' (alteração de ', ')')}`, dia],
  'S-2206': ({ dtAlteracao: dia }) => [
    'alteracao',
    `Contrato (salário, cargo ou jornada)${com(dia, ' — alteração de ')}`,
    dia,
  ],
  'S-2230': afastamento,
  'S-2298': ({ dtEfetRetorno: dia }) => ['desligamento', `Reintegração${com(dia, ' — retorno em ')}`, dia],
  'S-2299': ({ dtDeslig: dia }) => ['desligamento', `Desligamento${com(dia, ' em ')}`, dia],
  'S-3000': () => ['exclusao', 'Exclusão de um evento (S-3000)'],
}

function itemDaLinhaDoTempoDaPessoa({ codigo, entrada = {}, criadoEm = '' }: EventoDaPessoa) {
  // A code without an entry in FATOS still appears, in group 'outro' under its own code.
  const [grupo, titulo, quando]: Fato = FATOS[codigo]?.(entrada) ?? ['outro', codigo || 'Evento']
  // Facts without a date, as with S-3000, fall on the day the event was created.
  return { grupo, titulo, quando: quando || diaNoFuso(criadoEm) }
}

/**
 * Monthly payroll events stay out of the timeline.
 */
const FORA_DA_LINHA = ['S-1200', 'S-1210']

export const linhaDoTempoDaPessoa = (eventos: readonly EventoDaPessoa[], ambiente: AmbienteDoEsocial) =>
  doAmbiente(eventos, ambiente)
    .filter(({ codigo, situacao }) => !FORA_DA_LINHA.includes(codigo) && situacao !== 'cancelado')
    .map(evento => {
      const { id, codigo, situacao, recibo = null, versao = 1 } = evento
      return { id, codigo, situacao, recibo, versao, ...itemDaLinhaDoTempoDaPessoa(evento) }
    })
    .sort((a, b) => a.quando.localeCompare(b.quando) || a.versao - b.versao || a.codigo.localeCompare(b.codigo))
