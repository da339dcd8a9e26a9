import { abasDaTelevisao, abasDoAppDeCampo, abasDoAppDeEventos } from '@/sessao/permissoes/abas'
import { secoesDoMenu } from '@/sessao/permissoes/registro'

export type Aplicativo = 'campo' | 'eventos' | 'tv'

export interface ItemDoSeletor {
  key: string
  rotulo: string
  /** A mesma chave também está na caixa deste aplicativo. */
  tambemEm?: Aplicativo
  todaEquipe?: boolean
  abreComPendencia?: boolean
}

export interface SecaoDoSeletor {
  id: string
  title?: string
  items: ItemDoSeletor[]
}

// Uma chave repetida fica com o primeiro aplicativo: por isso a ordem das listas, do fim para o começo.
const aplicativoDaChave: ReadonlyMap<string, Aplicativo> = new Map([
  ...abasDaTelevisao.map(a => [a.key, 'tv'] as const),
  ...abasDoAppDeEventos.map(a => [a.key, 'eventos'] as const),
  ...abasDoAppDeCampo.map(a => [a.key, 'campo'] as const),
])

/** As telas da retaguarda que se podem conceder, pelas seções do menu. */
export const secoesDoSeletor: readonly SecaoDoSeletor[] = secoesDoMenu
  .filter(s => s.id !== 'autoatendimento')
  .map(({ id, title, items }) => ({
    id,
    title,
    items: items
      .filter(i => !i.superAdminOnly && !i.foraDoMenu)
      .map(({ key, rotulo, todaEquipe, abreComPendencia }) => ({
        key,
        rotulo,
        tambemEm: aplicativoDaChave.get(key),
        todaEquipe,
        abreComPendencia,
      })),
  }))
  .filter(s => s.items.length > 0)
