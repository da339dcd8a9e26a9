import { onde } from '@nuvem/cliente/banco'
import type { Funcionario } from '@/cadastro/tipos'
import type { Mes, Periodo } from '@/data/calendario/dias'
import { lerUmaVez } from '@/data/leituras/umaVez'
import { fechamentosVivos } from '@/folha/fechamento/folhaFechadaConsulta'
import { estaFechadaEm, type IdDeEmpresa, textoDaConferenciaQueFalhou } from '@/folha/fechamento/mesFechado'
import { competenciasDoPeriodo } from '../folhaManual/periodo'
import type { Buscar } from '../frequencia/registrosDoPonto'

export const buscarUmaVez: Buscar = ({ colecao, filtros }) =>
  lerUmaVez(colecao, ...filtros.map(filtro => onde(...filtro)))

export async function lerFolhasFechadas({ de, ate }: Periodo, pessoas: readonly Funcionario[]) {
  const empresaIds = [...new Set(pessoas.map(({ empresaId }) => empresaId))]
  const vivos = await fechamentosVivos(competenciasDoPeriodo(de, ate), empresaIds).catch(erro => {
    throw new Error(textoDaConferenciaQueFalhou(erro))
  })
  return (competencia: Mes, empresaId: IdDeEmpresa): boolean => estaFechadaEm(vivos, competencia, empresaId)
}
