import { recusa } from '@nuvem/comum/erros'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { temComoEnviar } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import { agoraEmISO } from '@/data/calendario/fuso'
import { caminhoDoLink, FINALIDADE_DA_IMPLANTACAO, LINKS_DA_IMPLANTACAO, type LinkDaImplantacao } from '../../colecoes'
import { podeReceberCodigo, situacaoDoLink } from '../../links'
import { areasDaImplantacao } from '../../tipos'
import { aplicarMudancaNasPessoas, type MudancaNasPessoas, pessoasDoLink } from '../pessoasDoLink'

type DoLink = Pick<LinkDaImplantacao, 'orgId' | 'setor'>

const UM_DIA = 86_400_000
const DIAS_DO_LINK = 90

export const SETORES_DOS_LINKS: readonly LinkDaImplantacao['setor'][] = [
  'unificado',
  ...areasDaImplantacao.map(({ id }) => id),
]

const validade = () => ({ valeAte: new Date(Date.now() + DIAS_DO_LINK * UM_DIA).toISOString(), revogadoEm: null })

export const linkNovo = ({ orgId, setor }: DoLink): Omit<LinkDaImplantacao, 'id'> => ({
  orgId,
  setor,
  responsavel: null,
  contatos: [],
  acessoDoCodigo: { modo: 'lista', emails: [] },
  ...validade(),
})

export const destinoDoLink = ({ orgId, setor }: DoLink): DestinoDoLink => ({
  ambiente: orgId,
  finalidade: FINALIDADE_DA_IMPLANTACAO,
  alvo: caminhoDoLink(orgId, setor).slice(LINKS_DA_IMPLANTACAO.length + 1),
})

const NAO_EXISTE = 'Este link não existe. Inicie a implantação deste cliente.'

/** Dos endereços só se guarda o resumo: cada cópia é um endereço novo, e os anteriores continuam a abrir. */
export async function copiarLink({ banco, links }: Pick<Contexto, 'banco' | 'links'>, qual: DoLink): Promise<string> {
  const link = await banco.ler<LinkDaImplantacao>(caminhoDoLink(qual.orgId, qual.setor))
  if (!link) throw recusa(NAO_EXISTE)
  if (situacaoDoLink(link, agoraEmISO()) !== 'ativo') throw recusa('Este link já não abre. Renove-o antes de copiar.')
  const dias = (Date.parse(link.valeAte) - Date.now()) / UM_DIA
  return links.criar(destinoDoLink(qual), dias)
}

/** Derruba todos os endereços do link e as sessões de quem entrou por eles. */
export async function fecharLink({ links, codigos }: Pick<Contexto, 'links' | 'codigos'>, qual: DoLink): Promise<void> {
  const destino = destinoDoLink(qual)
  await links.revogar(destino)
  await codigos.encerrar(destino)
}

export async function revogarLink(contexto: Contexto, qual: DoLink): Promise<void> {
  await contexto.banco.atualizar(caminhoDoLink(qual.orgId, qual.setor), { revogadoEm: agoraEmISO() })
  await fecharLink(contexto, qual)
}

/** O que foi revogado ou venceu volta a valer com endereços novos; os antigos ficam mortos. */
export async function renovarLink(contexto: Contexto, qual: DoLink): Promise<void> {
  await fecharLink(contexto, qual)
  await contexto.banco.atualizar(caminhoDoLink(qual.orgId, qual.setor), validade())
}

export async function mudarPessoas(
  { banco, codigos }: Contexto,
  qual: DoLink,
  mudanca: MudancaNasPessoas,
): Promise<{ ok: true } | { ok: false; erro: string }> {
  const mudada = await banco.transacao(async t => {
    const caminho = caminhoDoLink(qual.orgId, qual.setor)
    const link = await t.ler<LinkDaImplantacao>(caminho)
    if (!link) throw recusa(NAO_EXISTE)
    const feita = aplicarMudancaNasPessoas(link, mudanca)
    if (!feita.ok) return feita
    t.atualizar(caminho, feita.campos)
    const depois = { ...link, ...feita.campos }
    const podiam = pessoasDoLink(link).flatMap(({ email }) => email || [])
    return { ok: true as const, depois, sairam: podiam.filter(email => !podeReceberCodigo(depois, email)) }
  })
  if (!mudada.ok) return { ok: false, erro: mudada.erro }
  // Quem entrou com o link aberto a todos não está em lista nenhuma: fecham-se todas, e os listados pedem outro código.
  const fechouALista = mudanca.op === 'modo' && mudada.depois.acessoDoCodigo.modo === 'lista'
  if (fechouALista) await codigos.encerrar(destinoDoLink(qual))
  else for (const email of mudada.sairam) await codigos.encerrar(destinoDoLink(qual), email)
  return { ok: true }
}

/** Sem e-mail não há código, e sem código não se abrem as áreas com CPF ou dinheiro. */
export const temComoMandarCodigo = (contexto: Contexto, orgId: string): Promise<boolean> =>
  temComoEnviar(contexto, orgId)
