import type { Banco, Transacao } from '@nuvem/servidor/banco'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import type { QuemTem } from '../saldos/posse'
import { idDaPosse, montarPosse, type PosseGuardada } from '../saldos/posseGuardada'
import { documentosDeQuemTem } from './documentosDeQuemTem'

/** O comprovante é da empresa em que a pessoa recebeu; o que ela ainda tem, da de agora, que é quem o cobra. */
async function naEmpresaDeAgora(t: Transacao, raiz: string, posse: PosseGuardada): Promise<PosseGuardada> {
  const { destino } = posse
  if (destino.tipo !== 'pessoa') return posse
  const ficha = await t.ler<Funcionario>(`${raiz}/funcionarios/${destino.funcionarioId}`)
  return ficha ? { ...posse, destino: { ...destino, empresaId: ficha.empresaId || null } } : posse
}

/** Refaz do começo: os documentos podem chegar fora de ordem, e o estorno muda o que já passou. */
export const refazerPosse = (banco: Banco, orgId: string, dono: QuemTem): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${orgId}`
    const caminho = `${raiz}/almox_posses/${idDaPosse(dono)}`
    const posse = montarPosse(await documentosDeQuemTem(t, raiz, dono), dono, hoje())
    if (posse) {
      const { id: _, ...dados } = await naEmpresaDeAgora(t, raiz, posse)
      t.gravar(caminho, dados)
    } else t.apagar(caminho)
  })
