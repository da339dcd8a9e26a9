import type { Banco } from '@nuvem/servidor/banco'
import { hoje } from '@/data/calendario/fuso'
import type { QuemTem } from '../saldos/posse'
import { idDaPosse, montarPosse } from '../saldos/posseGuardada'
import { documentosDeQuemTem } from './documentosDeQuemTem'

/** Refaz do começo: os documentos podem chegar fora de ordem, e o estorno muda o que já passou. */
export const refazerPosse = (banco: Banco, orgId: string, dono: QuemTem): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${orgId}`
    const caminho = `${raiz}/almox_posses/${idDaPosse(dono)}`
    const posse = montarPosse(await documentosDeQuemTem(t, raiz, dono), dono, hoje())
    if (posse) {
      const { id: _, ...dados } = posse
      t.gravar(caminho, dados)
    } else t.apagar(caminho)
  })
