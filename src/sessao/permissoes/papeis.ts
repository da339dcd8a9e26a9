import type { PapelBase } from '../tipos'

export const papeis: readonly PapelBase[] = [
  'Admin',
  'Financeiro',
  'Operacional',
  'RH',
  'Cliente',
  'Colaborador',
  'Dispositivo',
]
/** O dispositivo é um aparelho pareado, e não alguém que entra. */
export const papeisDePessoas = papeis.filter(papel => papel !== 'Dispositivo')
export const papeisDaEquipe: readonly PapelBase[] = ['Admin', 'Financeiro', 'Operacional', 'RH']

/** Papéis que só existem como extra: ninguém os tem como papel de base. */
export const papelSuprimentos = 'Suprimentos'
const papelAssinaturas = 'Assinaturas'

export type Papel = PapelBase | typeof papelSuprimentos | typeof papelAssinaturas

export interface PapelExtra {
  key: Papel
  rotulo: string
  ajuda: string
  area?: string
}

export const listaDePapeisExtras: readonly PapelExtra[] = [
  {
    key: 'RH',
    rotulo: 'Departamento Pessoal (RH)',
    ajuda: 'Ver e cadastrar colaboradores, férias, admissão, pré-folha',
  },
  { key: 'Financeiro', rotulo: 'Financeiro', ajuda: 'Faturas, despesas, DRE e tesouraria' },
  {
    key: papelSuprimentos,
    rotulo: 'Suprimentos (almoxarifado, compras e fornecedores)',
    ajuda:
      'Almoxarifado, entregas de EPI e uniforme, pedidos de compra, cotações e fornecedores — sem ver faturas, DRE nem a tesouraria',
  },
  { key: 'Operacional', rotulo: 'Operações', ajuda: 'Equipe no mapa, mensagens e operação ao vivo' },
  {
    key: papelAssinaturas,
    rotulo: 'Assinaturas (enviar documentos)',
    ajuda: 'Enviar documentos para assinar, usar modelos e ver os relatórios do módulo',
    area: 'assinaturas',
  },
]

const rotulosDosExtras = new Map<string, string>(listaDePapeisExtras.map(p => [p.key, p.rotulo]))
const conjuntoDosPapeis = new Set<string>(papeis)

export const rotuloDoPapel = (papel: string): string =>
  conjuntoDosPapeis.has(papel) ? papel : (rotulosDosExtras.get(papel) ?? papel)

const SO_EXTRAS: ReadonlySet<string> = new Set([papelSuprimentos, papelAssinaturas])

// O Admin já pode tudo; cliente e aparelho nunca ganham área da equipe; o colaborador, só as duas áreas que não
// existem como papel de base (quem cuida só do almoxarifado não precisa enxergar a operação).
const extrasQueValem: Partial<Record<PapelBase, ReadonlySet<string>>> = {
  Financeiro: new Set(rotulosDosExtras.keys()),
  Operacional: new Set(rotulosDosExtras.keys()),
  RH: new Set(rotulosDosExtras.keys()),
  Colaborador: SO_EXTRAS,
}

export const extraValeParaOPapel = (extra: string, papelBase: string | null | undefined): boolean =>
  extra !== papelBase && !!extrasQueValem[papelBase as PapelBase]?.has(extra)

/** O papel de base mais os extras que contam para ele. */
export function papeisDaPessoa(papelBase: string | null | undefined, extras: readonly string[] = []): string[] {
  return papelBase ? [papelBase, ...extras.filter(e => extraValeParaOPapel(e, papelBase))] : []
}
