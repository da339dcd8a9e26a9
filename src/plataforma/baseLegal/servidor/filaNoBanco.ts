import type { Transacao } from '@nuvem/servidor/banco'
import { type DimensoesDaLinha, mesmasDimensoes } from '@/data/base/linhas'
import { encadear } from '../filaDasLinhas'
import { VALORES_GLOBAIS, type ValorGlobal } from '../tipos'

/** As linhas que disputam o mesmo lugar, como estão guardadas. */
export async function lerFila(t: Transacao, chave: string, dimensoes: DimensoesDaLinha): Promise<ValorGlobal[]> {
  const daChave = await t.buscar<ValorGlobal>(VALORES_GLOBAIS, { filtros: [['chave', '==', chave]] })
  return daChave.filter(linha => mesmasDimensoes(linha.dimensoes, dimensoes))
}

/** Grava a fila nova, com os fins refeitos, e a responde; só escreve o que mudou. */
export function gravarFila(t: Transacao, antes: readonly ValorGlobal[], depois: readonly ValorGlobal[]): ValorGlobal[] {
  const eram = new Map(antes.map(linha => [linha.id, JSON.stringify(linha)]))
  const encadeada = encadear(depois)
  for (const linha of encadeada)
    if (eram.get(linha.id) !== JSON.stringify(linha)) {
      const { id, ...dados } = linha
      t.gravar(`${VALORES_GLOBAIS}/${id}`, dados)
    }
  return encadeada
}
