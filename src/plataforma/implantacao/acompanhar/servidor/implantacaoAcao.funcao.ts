/*
 * Handles what the platform team asks for in a client's implantação, one `acao` per request.
 * `Pedido` validates the request, and `executar` sends it to a local function or to the modules
 * for links, answers and decisions. Starting creates the summary and its links, checking turns an
 * area from `verde` to `azul` and applies the answers, and closing requires every area to be
 * `azul`. Apart from `iniciar` and `servidor`, each action needs an implantação that exists and is
 * still open, which `lerAberta` enforces.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { type Contexto, funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { conferirQuemAtende } from '@/plataforma/servidor/equipeNoCliente'
import type { Ambiente } from '@/sessao/tipos'
import { operadoraDoServidor } from '../../../operadora'
import { caminhoDaImplantacao, caminhoDoLink, type ResumoDaImplantacao } from '../../colecoes'
import { resumirAreas } from '../../progresso'
import { areasNoEstado } from '../../resumo'
import { type AreaDaImplantacao, areasDaImplantacao } from '../../tipos'
import { aplicarRespostas } from './aplicar'
import { decidir } from './decidir'
import {
  copiarLink,
  fecharLink,
  linkNovo,
  mudarPessoas,
  renovarLink,
  revogarLink,
  SETORES_DOS_LINKS,
  temComoMandarCodigo,
} from './links'

const orgId = umId
const umTexto = z.string().max(300)
const setor = z.enum(areasDaImplantacao.map(({ id }) => id))
/**
 * Wider than `setor`: it also accepts `unificado`, which has a link but is not an area that can be
 * checked.
 */
const setorDoLink = z.enum(SETORES_DOS_LINKS)
const pessoa = z.object({ nome: umTexto, email: umTexto, whatsapp: umTexto })
const chave = umTexto

/**
 * Only shape and length are checked here. A change that cannot be made to the link's people comes
 * back from `mudarPessoas` as `erro`.
 */
const Mudanca = z.discriminatedUnion('op', [
  z.object({ op: z.literal('adicionar'), pessoas: z.array(pessoa).max(200) }),
  z.object({ op: z.literal('remover'), chave }),
  z.object({ op: z.literal('editar'), chave, pessoa }),
  z.object({ op: z.literal('responsavel'), chave }),
  z.object({ op: z.literal('modo'), modo: umTexto }),
])

/**
 * `acao` decides which other fields are required, and lets each branch of `executar` use its own
 * fields without further checks. A missing `motivo` becomes empty text.
 */
const Pedido = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('iniciar'), orgId }),
  z.object({ acao: z.literal('servidor'), orgId }),
  z.object({ acao: z.literal('copiarLink'), orgId, setor: setorDoLink }),
  z.object({ acao: z.literal('revogarLink'), orgId, setor: setorDoLink }),
  z.object({ acao: z.literal('renovarLink'), orgId, setor: setorDoLink }),
  z.object({ acao: z.literal('pessoas'), orgId, setor: setorDoLink, mudanca: Mudanca }),
  z.object({ acao: z.literal('conferir'), orgId, setor }),
  z.object({ acao: z.literal('aplicar'), orgId }),
  z.object({
    acao: z.literal('decidir'),
    orgId,
    aplicacaoId: umId,
    campo: umTexto,
    decisao: z.enum(['usar', 'manter', 'desfazer']),
    motivo: umTexto.trim().default(''),
  }),
  z.object({ acao: z.literal('encerrar'), orgId }),
])

/** Pedida de novo, por quem não viu a resposta, responde o mesmo. */
async function iniciar({ banco }: Contexto, orgId: string): Promise<void> {
  await banco.transacao(async t => {
    const ambiente = await t.ler<Ambiente>(`orgs/${orgId}`)
    if (!ambiente) throw recusa('Este cliente não existe.')
    // This also covers a closed implantação: asking to start again does not reopen it or touch its
    // links.
    if (await t.ler(caminhoDaImplantacao(orgId))) return
    const em = agoraEmISO()
    // `andouEm` starts equal to `iniciadaEm`, so the time without progress counts from the start.
    // The areas are summed up from an empty map, as nothing has been answered yet.
    const nova: Omit<ResumoDaImplantacao, 'id'> = {
      orgId,
      orgNome: ambiente.nome || orgId,
      iniciadaEm: em,
      andouEm: em,
      situacao: 'aberta',
      ...resumirAreas(new Map()),
    }
    t.criar(caminhoDaImplantacao(orgId), nova)
    // The links are created in the same transaction as the summary, because copying a link or
    // changing its people is refused when its document is missing.
    for (const setor of SETORES_DOS_LINKS) t.criar(caminhoDoLink(orgId, setor), linkNovo({ orgId, setor }))
  })
}

/**
 * Takes the database or a transaction, so functions that write can repeat the check on the same
 * reading they write from.
 */
async function lerAberta(leitor: Pick<Contexto['banco'], 'ler'>, orgId: string): Promise<ResumoDaImplantacao> {
  const implantacao = await leitor.ler<ResumoDaImplantacao>(caminhoDaImplantacao(orgId))
  if (!implantacao) throw recusa('A implantação deste cliente ainda não começou.')
  recusarSe(implantacao.situacao === 'encerrada' && 'Esta implantação já foi encerrada.')
  return implantacao
}

/** Daqui em diante o cliente não muda as respostas da área, e elas entram no sistema dele. */
async function conferir(contexto: Contexto, orgId: string, setor: AreaDaImplantacao): Promise<void> {
  const implantacao = await contexto.banco.transacao(async t => {
    const lida = await lerAberta(t, orgId)
    const area = lida.setores?.[setor]
    // An area already checked keeps its first date, but the answers are still applied below.
    // Repeating the request is therefore a way to resume after a failed application.
    if (area?.conferidoEm) return lida
    if (area?.estado !== 'verde') throw recusa('O cliente ainda não terminou esta área.')
    const conferidoEm = agoraEmISO()
    const conferida = { ...area, estado: 'azul' as const, conferidoEm }
    t.atualizar(caminhoDaImplantacao(orgId), { [`setores.${setor}`]: conferida, andouEm: conferidoEm })
    // `lida` predates the update, so the checked area is merged in by hand; otherwise
    // `aplicarRespostas` would receive it still as `verde`.
    return { ...lida, setores: { ...lida.setores, [setor]: conferida } }
  })
  // Runs after the transaction, so a failure here does not undo the check.
  await aplicarRespostas(contexto, implantacao)
}

async function encerrar(contexto: Contexto, orgId: string): Promise<void> {
  await contexto.banco.transacao(async t => {
    const implantacao = await lerAberta(t, orgId)
    // With four areas in `azul` out of five, 4 < 5 and closing is refused.
    recusarSe(
      areasNoEstado(implantacao, 'azul').length < areasDaImplantacao.length &&
        'Confira as cinco áreas antes de encerrar a implantação.',
    )
    t.atualizar(caminhoDaImplantacao(orgId), { situacao: 'encerrada', encerradaEm: agoraEmISO() })
  })
  // Comes after the transaction, so a refused closing leaves the links working. Addresses and
  // sessions end for the unified link and for each area's link.
  for (const setor of SETORES_DOS_LINKS) await fecharLink(contexto, { orgId, setor })
}

/** O que a equipe da plataforma faz na implantação de um cliente. */
export default funcao({
  entrada: Pedido,
  quem: ({ isSuperAdmin }) => isSuperAdmin,
  async executar(
    pedido,
    contexto,
  ): Promise<{ token?: string; enviaEmail?: boolean; operadora?: string; erro?: string }> {
    const { orgId } = pedido
    conferirQuemAtende(contexto.ator, orgId)
    if (pedido.acao === 'iniciar') await iniciar(contexto, orgId)
    else if (pedido.acao === 'servidor')
      return {
        enviaEmail: await temComoMandarCodigo(contexto, orgId),
        operadora: operadoraDoServidor(contexto.ajustes).nome,
      }
    else if (pedido.acao === 'encerrar') await encerrar(contexto, orgId)
    else {
      // This reading stops requests on a closed implantação early and supplies the summary that
      // `aplicar` and `decidir` pass on. `conferir` reads it again inside its own transaction.
      const implantacao = await lerAberta(contexto.banco, orgId)
      switch (pedido.acao) {
        case 'copiarLink':
          return { token: await copiarLink(contexto, pedido) }
        case 'revogarLink':
          await revogarLink(contexto, pedido)
          break
        case 'renovarLink':
          await renovarLink(contexto, pedido)
          break
        case 'pessoas': {
          const mudada = await mudarPessoas(contexto, pedido, pedido.mudanca)
          // A refused change to the people returns as data in `erro`, unlike the other refusals
          // here, which are thrown.
          return mudada.ok ? {} : { erro: mudada.erro }
        }
        case 'conferir':
          await conferir(contexto, orgId, pedido.setor)
          break
        case 'aplicar':
          await aplicarRespostas(contexto, implantacao)
          break
        case 'decidir':
          // True means a registration was created again and answers from other questions were set
          // back to waiting, so they must be applied now to complete it.
          if (await decidir(contexto, pedido)) await aplicarRespostas(contexto, implantacao)
      }
    }
    return {}
  },
})
