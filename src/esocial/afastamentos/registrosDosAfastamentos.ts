import { codigoDeAfastamentoDoMotivo } from '@/cadastro/esocial/codigosDeAfastamento'
import { ORIGEM_FERIAS_AUTOMATICO } from '@/escalas/jornada/ausenciasPorDia'

/** As coleções de que saem os afastamentos de uma pessoa. */
export const REGISTROS_DOS_AFASTAMENTOS = ['ocorrencias', 'ocorrencias_detalhe', 'ferias', 'escalas_zeradas']

export interface RegistroDeAfastamento {
  funcionarioId?: string
  status?: string
  origem?: string
  motivo?: string
}

/** O motivo mora no detalhe; da ocorrência só se sabe que não é falta nem dia de férias. */
function podeSerAfastamento(colecao: string, registro: RegistroDeAfastamento | null | undefined): boolean {
  if (!registro?.funcionarioId || !REGISTROS_DOS_AFASTAMENTOS.includes(colecao)) return false
  if (colecao === 'ocorrencias_detalhe') return !!codigoDeAfastamentoDoMotivo(registro.motivo)
  return colecao !== 'ocorrencias' || (registro.status === 'Atestado' && registro.origem !== ORIGEM_FERIAS_AUTOMATICO)
}

interface MudancaDeRegistro {
  colecao: string
  antes?: RegistroDeAfastamento | null
  depois?: RegistroDeAfastamento | null
}

export const mudaOsAfastamentos = ({ colecao, antes, depois }: MudancaDeRegistro): boolean =>
  podeSerAfastamento(colecao, antes) || podeSerAfastamento(colecao, depois)
