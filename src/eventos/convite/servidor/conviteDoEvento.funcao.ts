/*
 * Serves an event's invitation link through separate requests. 'abrir' feeds the page,
 * 'identificar' turns a face, with or without a CPF, into a short-lived pass, and 'responder' or
 * 'completar' present that pass to record the reply or fill in missing registration data. Each
 * request first passes the same link check in abrir. Writes happen in a transaction that reads the
 * event and the person's record again. porOrigem counts each request by network and gives the
 * count back once the request gets past its check.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco, Transacao } from '@nuvem/servidor/banco'
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import type { Prestador } from '@/cadastro/prestador'
import { agoraEmISO } from '@/data/calendario/fuso'
import { TAMANHO_DO_DESCRITOR } from '@/data/rosto/descritor'
import { vereditoDoConvite } from '@/data/rosto/faceLimiar'
import { primeiroNome, soDigitos } from '@/data/texto/basico'
import { identificarRosto } from '@/ponto/rosto/servidor/identificarRosto'
import { conjuntoDe, type LinksDosEventos } from '../../links/conjuntoDeLinks'
import { caminhoDoLink } from '../../links/enderecos'
import { textosDosEventos } from '../../noite/textosDosLinks'
import { mesmoTexto } from '../../termo/servidor/termoNaMesa'
import type { Evento, EventosConfig } from '../../tipos'
import { idDaPresenca } from '../../tiposDaNoite'
import { fichaCompletada, itensQueFaltam, soOQueFalta } from '../dadosQueFaltam'
import { conviteAberto, responderAoConvite, situacaoNoConvite } from '../respostaAoConvite'
import { conferirPasse } from './conferirPasse'
import { marcaDoAmbiente } from './marcaDoAmbiente'
import { reconhecerPeloCpf } from './pessoaDoCpf'
import { respostasDoPedido } from './respostasDoPedido'

/** Uma equipe inteira responde pela mesma rede, na hora da reunião. */
const porOrigem = new Tentativas(200, 10 * 60_000, 'resource-exhausted')
const FINALIDADE = 'convite-do-evento'
/**
 * A day has 1440 minutes, so 1/144 of it is the ten minutes given to a pass.
 */
const DEZ_MINUTOS_EM_DIAS = 1 / 144

const texto = (maximo: number) => z.string().max(maximo)

const pedido = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('abrir') }),
  z.object({
    acao: z.literal('identificar'),
    descriptor: z.array(z.number()).length(TAMANHO_DO_DESCRITOR),
    cpf: texto(20).optional(),
  }),
  z.object({
    acao: z.literal('responder'),
    passe: texto(64),
    /** Quando e onde era a noite que a página mostrava: ela fica aberta dias no celular, e o evento pode ter mudado. */
    quando: z.object({ data: texto(10), horaInicio: texto(5), localNome: texto(200).optional() }).optional(),
    resposta: z.discriminatedUnion('resposta', [
      z.object({ resposta: z.literal('confirmado') }),
      z.object({ resposta: z.literal('recusado'), motivo: texto(300) }),
      z.object({ resposta: z.literal('disponivel'), funcao: texto(60) }),
    ]),
  }),
  z.object({ acao: z.literal('completar'), passe: texto(64), ...respostasDoPedido }),
])

interface Convite {
  orgId: string
  eventoId: string
  token: string
}

/** Quem faz um link do texto de uma mensagem deixa de fora o hífen em que ele acabe. */
const semHifenNoFim = (token = '') => token.replace(/-+$/, '')

async function abrir(banco: Pick<Banco | Transacao, 'ler'>, { orgId, eventoId, token }: Convite): Promise<Evento> {
  // The ids become part of a document path, so a slash, a dot or an empty id skips the read:
  // 'ev/1' fails the pattern and evento stays null.
  const legivel = [orgId, eventoId].every(parte => /^[\w-]+$/.test(parte))
  const evento = legivel ? await banco.ler<Evento>(`orgs/${orgId}/eventos/${eventoId}`) : null
  if (!evento || !mesmoTexto(semHifenNoFim(token), semHifenNoFim(evento.conviteToken))) throw linkInvalido()
  return evento
}

const comoPessoa = ({ id, nome, funcoes = [], status }: Prestador) => ({ id, nome, funcoes, status })

/** O convite de uma noite: a pessoa se identifica pelo rosto do cadastro e responde. */
export default funcaoPublica({
  entrada: z.object({ orgId: texto(128), eventoId: texto(128), token: texto(100), pedido }),
  async executar({ pedido: feito, ...convite }, meios) {
    const { banco, links, origem } = meios
    const { orgId, eventoId } = convite
    const raiz = `orgs/${orgId}`
    const rede = redeDe(origem)
    // Counted before the first read. A request that throws before devolver, or whose face is not
    // recognised, stays on the network's count.
    porOrigem.contar(rede)
    const evento = await abrir(banco, convite)
    const config: EventosConfig = (await banco.ler<EventosConfig>(`${raiz}/config/eventos`)) ?? {}
    if (feito.acao === 'abrir') {
      porOrigem.devolver(rede)
      const { localNome, nome, data, horaChegada, horaInicio, horaFim, modoConvite, descricaoConvite } = evento
      return {
        acao: 'abrir' as const,
        marca: await marcaDoAmbiente(banco, orgId),
        textos: textosDosEventos(config as Record<string, unknown>),
        campos: config.camposCadastro ?? [],
        aberto: conviteAberto(evento),
        cancelado: evento.status === 'Cancelado',
        evento: { localNome, nome, data, horaChegada, horaInicio, horaFim, modoConvite, descricaoConvite },
      }
    }
    // Comes after 'abrir', so a closed invitation can still be displayed with aberto false, while
    // the other three actions stop here.
    recusarSe(!conviteAberto(evento) && 'Este evento não recebe mais respostas.')

    if (feito.acao === 'identificar') {
      const cpf = soDigitos(feito.cpf)
      let prestadorId = ''
      if (cpf) {
        // With a CPF the face is compared only with that person's records, repeated and merged
        // ones included, but the id kept is that of the record that answers.
        const doCpf = await reconhecerPeloCpf(meios, orgId, cpf, feito.descriptor)
        if (doCpf?.confere) prestadorId = doCpf.ficha.id
      } else {
        const achado = await identificarRosto(meios, orgId, 'biometria_eventos', feito.descriptor)
        // The verdict weighs the best distance and its lead over the second: 0.30 against 0.45
        // hands over 0.30 and a lead of about 0.15. Anything but 'forte' ends as not recognised.
        const veredito = achado && vereditoDoConvite(achado.distance, achado.segundaDistancia - achado.distance)
        if (veredito === 'forte') prestadorId = achado!.candidate.funcionarioId
      }
      const ficha = prestadorId ? await banco.ler<Prestador>(`${raiz}/prestadores/${prestadorId}`) : null
      // pedeCpf is true only when no CPF came, so the page can ask for one. A failure with a CPF
      // gives the same reply whether nobody has that CPF or the face differs.
      if (!ficha) return { acao: 'identificar' as const, reconhecido: false as const, pedeCpf: !cpf }
      porOrigem.devolver(rede)
      // Split again at the slash when the pass comes back. eventoId cannot hold a slash itself,
      // having passed the pattern in abrir.
      const alvo = `${eventoId}/${ficha.id}`
      const linksDosEventos = await banco.ler<LinksDosEventos>(`${raiz}/config/eventos_links`)
      const atualizacao = conjuntoDe(linksDosEventos, 'atualizacao').atual
      return {
        acao: 'identificar' as const,
        reconhecido: true as const,
        passe: await links.criar({ ambiente: orgId, finalidade: FINALIDADE, alvo }, DEZ_MINUTOS_EM_DIAS),
        nome: primeiroNome(ficha.nome),
        funcoes: ficha.funcoes ?? [],
        situacao: situacaoNoConvite(evento, comoPessoa(ficha)),
        faltam: itensQueFaltam(ficha, config),
        cadastroCompleto: atualizacao && caminhoDoLink('atualizacao', orgId, atualizacao),
      }
    }

    const { ambiente, alvo } = await conferirPasse(links, FINALIDADE, feito.passe, origem)
    porOrigem.devolver(rede)
    const [doEvento, prestadorId = ''] = alvo.split('/')
    // A pass serves one organisation and one event: alvo 'ev1/p9' sent with eventoId 'ev2' is
    // refused even while the pass is still in date.
    if (ambiente !== orgId || doEvento !== eventoId) throw linkInvalido()
    return banco.transacao(async t => {
      const onde = { evento: `${raiz}/eventos/${eventoId}`, ficha: `${raiz}/prestadores/${prestadorId}` }
      // The token is compared again on the transaction's own read, so a link replaced since the
      // first read no longer writes.
      const noite = await abrir(t, convite)
      const ficha = await t.ler<Prestador>(onde.ficha)
      // A record merged into another after the pass was issued can no longer answer or be changed
      // here.
      if (!ficha || ficha.juntadaEm) throw linkInvalido()
      if (feito.acao === 'completar') {
        const completa = fichaCompletada(ficha, soOQueFalta(ficha, feito), config)
        if ('problema' in completa) throw recusa(completa.problema)
        t.atualizar(onde.ficha, completa.mudanca)
        // ficha was read before the update, so the change is laid over it to list what is still
        // missing.
        return { acao: 'completar' as const, faltam: itensQueFaltam({ ...ficha, ...completa.mudanca }, config) }
      }
      const { quando, resposta } = feito
      // Without quando there is nothing to compare and the reply goes on. An event with no start
      // time compares as '', so a page that showed 20:00 counts as changed.
      const mudou = quando && (quando.data !== noite.data || quando.horaInicio !== (noite.horaInicio ?? ''))
      const mudouDeLocal = !!quando?.localNome && quando.localNome !== noite.localNome
      // A refusal is accepted even from an outdated page, since it commits nobody to the new date;
      // the other answers must be given again.
      if (mudou && resposta.resposta !== 'recusado')
        throw recusa('Este evento mudou de dia ou de hora. Veja acima quando é agora, e responda de novo.')
      if (mudouDeLocal && resposta.resposta !== 'recusado')
        throw recusa('Este evento mudou de local. Veja acima onde é agora, e responda de novo.')
      const presenca = `${raiz}/eventos_presencas/${idDaPresenca(eventoId, prestadorId)}` as const
      // The presence is read only for a refusal, and inside the transaction, so a check-in made
      // while the page was open blocks it.
      if (resposta.resposta === 'recusado' && (await t.ler(presenca)))
        throw recusa('Você já fez o check-in neste evento. Se precisa sair, fale com a coordenação.')
      const feita = responderAoConvite(noite, comoPessoa(ficha), resposta, agoraEmISO())
      if ('problema' in feita) throw recusa(feita.problema)
      if (Object.keys(feita.mudanca).length) t.atualizar(onde.evento, feita.mudanca)
      return {
        acao: 'responder' as const,
        situacao: situacaoNoConvite({ ...noite, ...feita.mudanca }, comoPessoa(ficha)),
      }
    })
  },
})
