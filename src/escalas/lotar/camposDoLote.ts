import { DIAS_DA_SEMANA, diaBr } from '@/data/calendario/textos'
import { folgasDeclaradas, intervaloDeclarado } from '../jornada/escala'
import type { CamposDoLote } from '../tipos'
import type { Cadastros } from './cadastros'

export type CampoDoLote = keyof CamposDoLote
type NomeDoPosto = Cadastros['nomeDoPosto']

export const ROTULOS_DOS_CAMPOS: Readonly<Record<CampoDoLote, string>> = {
  status: 'situação',
  horaEntrada: 'entrada',
  horaSaida: 'saída',
  tipoJornada: 'jornada',
  intervaloMin: 'intervalo',
  diaBase: 'dia-base',
  diasFolga: 'folgas',
  postoId: 'posto',
}

/** Os campos do lote que este registro traz. */
export const camposEm = (registro: CamposDoLote | undefined): CampoDoLote[] =>
  (Object.keys(ROTULOS_DOS_CAMPOS) as CampoDoLote[]).filter(campo => registro?.[campo] !== undefined)

/** O valor como se guarda e se compara; o que falta vira o vazio do campo. */
function normalizar(campo: CampoDoLote, valor: unknown) {
  if (campo === 'diasFolga') return folgasDeclaradas(valor)
  if (campo === 'intervaloMin') return intervaloDeclarado(valor)
  return String(valor ?? '').trim() || (campo === 'status' ? 'Ativo' : '')
}

export const recortarCampos = (registro: CamposDoLote | undefined, campos: readonly CampoDoLote[]): CamposDoLote =>
  Object.fromEntries(campos.map(campo => [campo, normalizar(campo, registro?.[campo])]))

/** Os campos de `novo` que `atual` tem com outro valor. */
export const camposQueDiferem = (atual: CamposDoLote, novo: CamposDoLote): CampoDoLote[] =>
  camposEm(novo).filter(campo => String(normalizar(campo, atual[campo])) !== String(normalizar(campo, novo[campo])))

/** Os turnos publicados que estes campos tiraram não voltam, nem nascem os dos dias novos; só o horário passa aos que lá estão. */
export const pedemOutraPublicacao = ({ status, postoId, tipoJornada, diaBase, diasFolga }: CamposDoLote): boolean =>
  // Quem sai pode voltar ao posto de antes, e já não trabalha em nenhum.
  status ? status === 'Ativo' : [postoId, tipoJornada, diaBase, diasFolga].some(campo => campo !== undefined)

export function valorNoResumo(campo: CampoDoLote, cru: unknown, nomeDoPosto: NomeDoPosto): string {
  const valor = normalizar(campo, cru)
  if (Array.isArray(valor)) return valor.map(dia => DIAS_DA_SEMANA[dia]).join(', ') || 'pela regra do tipo'
  if (typeof valor !== 'string') return valor === null ? 'não declarado' : `${valor} min`
  if (campo === 'postoId') return nomeDoPosto(valor) || 'sem posto'
  if (campo === 'diaBase') return diaBr(valor) || 'sem dia-base'
  if (campo === 'status') return valor === 'Inativo' ? 'encerrada' : 'ativa'
  return valor || '—'
}

const COM_ANTES_E_DEPOIS = ['tipoJornada', 'intervaloMin', 'diaBase', 'diasFolga', 'postoId'] as const

export function resumoDaMudanca(atual: CamposDoLote, patch: CamposDoLote, nomeDoPosto: NomeDoPosto): string {
  if (patch.status === 'Inativo') return 'sai do posto (lotação encerrada)'
  const texto = (de: CamposDoLote, campo: CampoDoLote) => valorNoResumo(campo, de[campo], nomeDoPosto)
  const horario = (de: CamposDoLote) => `${texto(de, 'horaEntrada')}–${texto(de, 'horaSaida')}`
  const mudaOHorario = patch.horaEntrada !== undefined || patch.horaSaida !== undefined
  const partes = [
    patch.status === 'Ativo' && 'volta ao posto',
    mudaOHorario && `horário ${horario(atual)} → ${horario({ ...atual, ...patch })}`,
    ...COM_ANTES_E_DEPOIS.filter(campo => patch[campo] !== undefined).map(
      campo => `${ROTULOS_DOS_CAMPOS[campo]} ${texto(atual, campo)} → ${texto(patch, campo)}`,
    ),
  ]
  return partes.filter(Boolean).join(' · ') || 'sem mudança'
}
