import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { rotinaPorAmbiente } from '@nuvem/servidor/funcoes/funcao'
import type { Funcionario } from '@/cadastro/tipos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { quemTem } from '../saldos/posse'
import { idDaPosse, type PosseGuardada } from '../saldos/posseGuardada'
import { refazerPosse } from './refazerPosse'

const ANTIGAS: Filtro[] = [['emOrdem', '==', null]]

/** As de quem se transferiu antes de o material ir com a pessoa: quem cuida da empresa nova não as via. */
async function naEmpresaAntiga(banco: Banco, raiz: string): Promise<PosseGuardada[]> {
  const transferencias = await banco.buscar<{ funcionarioId: string }>(`${raiz}/esocial_transferencias`)
  const ids = [...new Set(transferencias.map(({ funcionarioId }) => funcionarioId))]
  if (!ids.length) return []
  const posses = await banco.buscar<PosseGuardada>(`${raiz}/almox_posses`, {
    filtros: [[CAMPO_ID, 'in', ids.map(id => idDaPosse({ tipo: 'pessoa', id }))]],
  })
  const fichas = mapaPorId(
    await banco.buscar<Funcionario>(`${raiz}/funcionarios`, { filtros: [[CAMPO_ID, 'in', ids]] }),
  )
  return posses.filter(({ destino }) => {
    const ficha = destino.tipo === 'pessoa' && fichas.get(destino.funcionarioId)
    return ficha && (ficha.empresaId || null) !== (destino.empresaId || null)
  })
}

/** As que se contaram antes de as devoluções abaterem por ordem, como as de uma cópia trazida de volta. */
export default rotinaPorAmbiente({
  quando: '*/10 * * * *',
  ondeHaTrabalho: () => [{ colecao: 'almox_posses', filtros: ANTIGAS }, { colecao: 'esocial_transferencias' }],
  async executar({ ambiente }, { banco }) {
    const raiz = `orgs/${ambiente}`
    const antigas = await banco.buscar<PosseGuardada>(`${raiz}/almox_posses`, { filtros: ANTIGAS })
    for (const { destino } of [...antigas, ...(await naEmpresaAntiga(banco, raiz))]) {
      const dono = quemTem(destino)
      if (dono) await refazerPosse(banco, ambiente, dono)
    }
  },
})
