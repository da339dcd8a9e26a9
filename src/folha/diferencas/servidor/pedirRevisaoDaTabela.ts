import type { Banco } from '@nuvem/servidor/banco'
import { baseComPublicadas, type LinhaPublicada, linhasGlobaisDaBase } from '@/data/base/fonte'
import type { LinhaDeCalculo } from '@/data/base/linhas'
import { diaNoFuso } from '@/data/calendario/fuso'
import { mesesDaTabelaDaLei } from '../oQueValeParaTodos'
import { pedirRevisao } from './pedirRevisao'

interface Tabelas {
  publicadas: readonly LinhaPublicada[]
  /** As que vêm com o sistema; sem elas, as desta versão. */
  embutidas?: readonly LinhaDeCalculo[]
}

/** Venha por onde vier a tabela que passou a valer, cada cliente revê os meses que pagou por outra. */
export async function pedirRevisaoDaTabela(
  banco: Banco,
  chaves: readonly string[],
  { antes, depois, em }: { antes: Tabelas; depois: Tabelas; em: Date },
): Promise<void> {
  for (const { id: ambiente } of await banco.buscar('orgs')) {
    const [era, e] = [antes, depois].map(({ publicadas, embutidas }) =>
      baseComPublicadas(linhasGlobaisDaBase(publicadas, ambiente), embutidas),
    )
    const meses = chaves.flatMap(chave => mesesDaTabelaDaLei(chave, era!, e!, diaNoFuso(em.toISOString())))
    await pedirRevisao(banco, ambiente, [...new Set(meses)], { em })
  }
}
