/*
 * Reminds clients by e-mail when their implantação has stalled. The routine takes the open ones,
 * keeps those that are `parada` and can send mail, and lets `linksACobrar` choose the links that
 * `cobrar` writes to. `andouEm` ties it together: once sent, it is copied to the link's
 * `cobradoDe`, so a link gets one reminder per stall and becomes due again only after progress.
 */
import { type Meios, rotina } from '@nuvem/servidor/funcoes/funcao'
import { temComoEnviar } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { ehDiaUtil } from '@/data/calendario/diasUteis'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { primeiroNome } from '@/data/texto/basico'
import {
  caminhoDoLink,
  IMPLANTACOES,
  LINKS_DA_IMPLANTACAO,
  type LinkDaImplantacao,
  type ResumoDaImplantacao,
} from '../../colecoes'
import { areasDoLink, PAGINA_DA_IMPLANTACAO, situacaoDoLink } from '../../links'
import { areasNoEstado, situacaoDaImplantacao } from '../../resumo'
import { copiarLink } from './links'

/** De cada área por terminar, o link da pessoa dela; sem ninguém nele, o de todas as áreas. */
function linksACobrar(
  implantacao: ResumoDaImplantacao,
  links: readonly LinkDaImplantacao[],
  agora: string,
): LinkDaImplantacao[] {
  // Inactive links are dropped here because `copiarLink` throws for them.
  const comResponsavel = links.filter(link => link.responsavel?.email && situacaoDoLink(link, agora) === 'ativo')
  const daArea = (area: LinkDaImplantacao['setor']) => comResponsavel.find(({ setor }) => setor === area)
  // An area with no link of its own and no usable unified link yields an empty list, which
  // `flatMap` removes.
  const cobrados = areasNoEstado(implantacao, 'vermelho', 'amarelo').flatMap(
    ({ id }) => daArea(id) ?? daArea('unificado') ?? [],
  )
  // Two unfinished areas that both fall back to `unificado` give the same object twice; the Set
  // leaves one, so the person gets a single e-mail.
  return [...new Set(cobrados)].filter(({ cobradoDe }) => cobradoDe !== implantacao.andouEm)
}

async function cobrar(
  meios: Meios,
  { orgId, orgNome, andouEm, setores }: ResumoDaImplantacao,
  link: LinkDaImplantacao,
) {
  const { nome = '', email = '' } = link.responsavel ?? {}
  // Names only the unfinished areas this link opens, not those that belong to someone else's link.
  const faltam = areasNoEstado({ setores }, 'vermelho', 'amarelo').filter(({ id }) => areasDoLink(link).includes(id))
  const token = await copiarLink(meios, link)
  const desfecho = await enviarAviso(meios, {
    ambiente: orgId,
    aviso: 'plataforma.lembrete-da-implantacao',
    chave: `implantacao-parada:${link.id}:${andouEm}`,
    para: email,
    carta: {
      assunto: `Faltam respostas para o sistema da ${orgNome}`,
      texto: [
        nome ? `Olá, ${primeiroNome(nome)},` : 'Olá,',
        `As respostas de que o sistema da ${orgNome} precisa para começar estão paradas. Falta terminar: ${faltam.map(({ rotulo }) => rotulo).join(', ')}.`,
        `Para continuar de onde parou, abra:\n${meios.ajustes.enderecoPublico}${PAGINA_DA_IMPLANTACAO}/${token}`,
        'O que já foi respondido está guardado. Senha, certificado digital e dados bancários nunca são pedidos por este link.',
      ].join('\n\n'),
    },
  })
  // A failed sending leaves `cobradoDe` untouched, so the link is tried again on the next run
  // while the stall lasts.
  if (desfecho.ok) await meios.banco.atualizar(caminhoDoLink(orgId, link.setor), { cobradoDe: andouEm })
}

export default rotina({
  quando: '0 9 * * 1-5',
  async executar(meios) {
    const agora = agoraEmISO()
    // The schedule already leaves out weekends; this also stops on other non-working days. Without
    // a public address the e-mail would carry a link that cannot be opened.
    if (!ehDiaUtil(hoje(), {}) || !meios.ajustes.enderecoPublico) return
    const abertas = await meios.banco.buscar<ResumoDaImplantacao>(IMPLANTACOES, {
      filtros: [['situacao', '==', 'aberta']],
    })
    for (const implantacao of abertas) {
      const { orgId } = implantacao
      if (situacaoDaImplantacao(implantacao, agora) !== 'parada' || !(await temComoEnviar(meios, orgId))) continue
      const links = await meios.banco.buscar<LinkDaImplantacao>(LINKS_DA_IMPLANTACAO, {
        filtros: [['orgId', '==', orgId]],
      })
      for (const link of linksACobrar(implantacao, links, agora)) await cobrar(meios, implantacao, link)
    }
  },
})
