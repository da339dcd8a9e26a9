import type { Transacao } from '@nuvem/servidor/banco'
import type { DimensoesDaLinha } from '@/data/base/linhas'
import { encadear, lugarDoValor } from '../filaDasLinhas'
import { VALORES_GLOBAIS, type ValorGlobal } from '../tipos'

/** As linhas que disputam o mesmo lugar, como estão guardadas. */
export async function lerFila(t: Transacao, chave: string, dimensoes: DimensoesDaLinha): Promise<ValorGlobal[]> {
  const daChave = await t.buscar<ValorGlobal>(VALORES_GLOBAIS, { filtros: [['chave', '==', chave]] })
  return daChave.filter(linha => lugarDoValor(chave, linha.dimensoes) === lugarDoValor(chave, dimensoes))
}

/** Grava a fila nova, com os fins refeitos; só o que mudou. */
export function gravarFila(t: Transacao, antes: readonly ValorGlobal[], depois: readonly ValorGlobal[]): void {
  const eram = new Map(antes.map(linha => [linha.id, JSON.stringify(linha)]))
  for (const linha of encadear(depois))
    if (eram.get(linha.id) !== JSON.stringify(linha)) {
      const { id, ...dados } = linha
      t.gravar(`${VALORES_GLOBAIS}/${id}`, dados)
    }
}
