import type { Filtro } from '@nuvem/comum/consulta'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { EQUIPE } from '@/sessao/permissoes/conjuntos'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { idsDosGrupos } from '@/sessao/permissoes/perfil'
import type { PapelBase } from '@/sessao/tipos'
import type { EtiquetaDeVisibilidade } from '../tipos'

/** A etiqueta das conversas que ainda não são de um setor nem de uma pessoa. */
export const ETIQUETA_DA_FILA = 'fila'
export const etiquetaDaPessoa = (uid: string): EtiquetaDeVisibilidade => `uid:${uid}`
export const etiquetaDoSetor = (grupoId: string): EtiquetaDeVisibilidade => `grupo:${grupoId}`

const MAXIMO_DE_ETIQUETAS = 30

interface QuemAtende {
  uid?: string | null
  papel?: PapelBase | null
  ativo?: boolean
  grupoId?: string | null
  crachas?: readonly string[]
  ehTriagem?: boolean
}

/** O que cada pessoa traz para ver conversas do número oficial: uma delas que esteja em `visivelPara` basta. */
export function etiquetasDeVisibilidade({
  uid,
  papel,
  ativo,
  grupoId,
  crachas = [],
  ehTriagem,
}: QuemAtende): EtiquetaDeVisibilidade[] {
  if (!ativo || !uid) return []
  const etiquetas = new Set<EtiquetaDeVisibilidade>()
  if (papel === 'Admin') etiquetas.add('admin')
  etiquetas.add(etiquetaDaPessoa(uid))
  if (grupoId) etiquetas.add(etiquetaDoSetor(grupoId))
  for (const cracha of crachas) if (cracha) etiquetas.add(cracha)
  if (ehTriagem) etiquetas.add(ETIQUETA_DA_FILA)
  return [...etiquetas].slice(0, MAXIMO_DE_ETIQUETAS)
}

export const abreTela = (quem: Ator, tela: string): boolean =>
  podeAbrir(quem.role, tela, quem.permissoes, quem.isSuperAdmin)

function etiquetasDoAtor(quem: Ator): EtiquetaDeVisibilidade[] {
  const [principal, ...outros] = idsDosGrupos(quem.perfil)
  return etiquetasDeVisibilidade({
    uid: quem.uid,
    papel: quem.role,
    ativo: quem.role !== null,
    grupoId: principal,
    // Quem é de vários setores atende todos. Os crachás não vêm de grupos: só o perfil os diz.
    crachas: [...outros.map(etiquetaDoSetor), ...(quem.perfil?.permissoes?.crachasWhatsapp ?? [])],
    ehTriagem: abreTela(quem, 'whatsapp'),
  })
}

/** Quem pode receber uma conversa do número oficial; quais, dizem-no as etiquetas. */
export const atende = (quem: Ator): boolean => temPapel(quem, ...EQUIPE) || abreTela(quem, 'whatsapp')

const dadasA = (quem: Ator): Filtro => ['visivelPara', 'array-contains-any', etiquetasDoAtor(quem)]

/** A de um colaborador é também da empresa dele: quem só cuida de outras não a lê. */
export const conversasQueVe = (quem: Ator): Filtro[] => [
  ...(temPapel(quem, 'Admin') ? [] : [dadasA(quem)]),
  ...limitesDaPessoa('wa_conversas', quem),
]

/** As que esperam por esta pessoa: um administrador vê também as dos outros. */
export const conversasQueAtende = (quem: Ator): Filtro[] => [dadasA(quem), ...limitesDaPessoa('wa_conversas', quem)]
