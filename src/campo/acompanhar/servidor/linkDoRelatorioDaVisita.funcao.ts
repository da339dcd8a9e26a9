/*
 * Answers three requests about the report link of one visit, found by its run and post: show a
 * link, revoke it, or change who may open it. Each one passes through visitaNaMesa before the
 * records here are touched. The send record says whether a link stands and until when; the readers
 * record holds who is authorised and who has opened. Showing a link reads both, revoking updates
 * the first and authorising writes the second.
 */
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { MAXIMO_QUE_ABREM_RELATORIOS } from '@/cadastro/clientes/contatosDoCliente'
import { paraMs } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { lerEmails } from '@/data/texto/email'
import { temPapel } from '@/sessao/permissoes/ator'
import { NA_RUA } from '@/sessao/permissoes/conjuntos'
import type { QuemAbre } from '../tipos'
import {
  caminhoDoEnvio,
  caminhoDosLeitores,
  destinoDaVisita,
  ENVIO_DA_VISITA,
  type EnvioGuardado,
  enderecoDoRelatorio,
  idDoEnvio,
  type Leitores,
  UM_DIA,
  visitaNaMesa,
} from './envioDaVisita'
import { podeAbrirRelatorio } from './portaoDoRelatorio'

const daVisita = { execId: umId, postoId: umId }

export interface LinkDaVisita {
  link: string | null
  /** Por que não há link. */
  motivo: string
  validoAte: string | null
  quemAbre: QuemAbre | null
}

export interface LeitoresDaVisita {
  autorizados: string[]
  /** Saiu da lista, mas o cadastro do cliente ainda o deixa abrir. */
  aindaAbre: boolean
}

const SEM_LINK = 'O link está desativado, ou o relatório ainda não foi ao cliente. O próximo envio cria um.'

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({ ...daVisita, acao: z.literal('ver') }),
    z.object({ ...daVisita, acao: z.literal('revogar') }),
    z.object({ ...daVisita, acao: z.literal('autorizar'), email: z.string().max(200), remover: z.boolean() }),
  ]),
  quem: ator => temPapel(ator, ...NA_RUA),
  async executar(pedido, contexto): Promise<Partial<LinkDaVisita & LeitoresDaVisita>> {
    const { banco, links, ator, ajustes } = contexto
    const { execId, postoId } = pedido
    await visitaNaMesa(contexto, execId, postoId)
    const raiz = `orgs/${ator.orgId}`
    const id = idDoEnvio(execId, postoId)
    const destino = destinoDaVisita(ator.orgId, id)

    if (pedido.acao === 'revogar') {
      // The transaction is handed to links.revogar as well, so the revocation and the cleared
      // fields belong together. The send is read first because transaction reads come before
      // writes; with no send there is no record to update, but the links are still revoked.
      await banco.transacao(async t => {
        const envio = await t.ler<EnvioGuardado>(caminhoDoEnvio(raiz, id))
        await links.revogar(destino, t)
        if (envio) t.atualizar(caminhoDoEnvio(raiz, id), { temLink: false, linkAte: null })
      })
      return {}
    }

    if (pedido.acao === 'autorizar') {
      const { emails, tortos } = lerEmails(pedido.email)
      const [email] = emails
      // Exactly one readable address passes, for removing as well as for adding: none, two, or
      // anything left in tortos is refused before the list is touched.
      if (!email || emails.length > 1 || tortos.length) throw recusa('Escreva um e-mail, como nome@empresa.com.br.')
      const autorizados = await banco.transacao(async t => {
        const leitores = await t.ler<Leitores>(caminhoDosLeitores(raiz, id))
        // The address is taken out first in both cases, so adding it twice leaves one entry and
        // removing an absent one changes nothing. With [a, b], adding a gives [b, a]. Re-adding
        // someone to a full list therefore does not exceed the limit.
        const outros = (leitores?.autorizados ?? []).filter(deles => deles !== email)
        const autorizados = pedido.remover ? outros : [...outros, email]
        if (autorizados.length > MAXIMO_QUE_ABREM_RELATORIOS)
          throw recusa(`Até ${MAXIMO_QUE_ABREM_RELATORIOS} pessoas abrem um relatório: tire alguém antes.`)
        t.mesclar(caminhoDosLeitores(raiz, id), { autorizados })
        return autorizados
      })
      const envio = await banco.ler<EnvioGuardado>(caminhoDoEnvio(raiz, id))
      const quem = { clienteId: envio?.clienteId, envio: ENVIO_DA_VISITA, emails: autorizados } as const
      // Checked against the list as just saved, so after a removal a true answer can only come
      // from the client's own record. When adding, the check is skipped and the answer is false.
      return { autorizados, aindaAbre: pedido.remover && (await podeAbrirRelatorio(banco, ator.orgId, quem, email)) }
    }

    const [envio, leitores] = await Promise.all([
      banco.ler<EnvioGuardado>(caminhoDoEnvio(raiz, id)),
      banco.ler<Leitores>(caminhoDosLeitores(raiz, id)),
    ])
    const quemAbre: QuemAbre = { autorizados: leitores?.autorizados ?? [], abriram: leitores?.abriram ?? [] }
    const sem = (motivo: string): LinkDaVisita => ({ link: null, motivo, validoAte: null, quemAbre })
    // May be a fraction: half of UM_DIA left gives 0.5, and the new link lasts just that long.
    // With no readable end date the 0 makes this negative, so a send marked temLink counts as
    // expired.
    const diasQueFaltam = ((paraMs(envio?.linkAte) ?? 0) - Date.now()) / UM_DIA
    if (!envio?.temLink) return sem(SEM_LINK)
    if (diasQueFaltam <= 0) return sem('O link venceu. O próximo envio cria outro.')
    if (!ajustes.enderecoPublico) return sem('O endereço público do sistema não está configurado.')
    // Do link que foi ao cliente só se guarda o resumo: este é mais um, que vence no mesmo dia.
    const token = await links.criar(destino, diasQueFaltam)
    return {
      link: enderecoDoRelatorio(ajustes.enderecoPublico, token),
      motivo: '',
      validoAte: envio.linkAte ?? null,
      quemAbre,
    }
  },
})
