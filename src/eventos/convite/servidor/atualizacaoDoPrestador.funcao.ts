/*
 * Serves the page where a person corrects their own ficha, in three actions: 'abrir' returns what
 * the page needs to start, 'entrar' compares CPF and face and hands out a passe, and 'salvar'
 * accepts changes only with that passe. Typed fields go straight into the ficha, while a new PIX
 * key or phone becomes an `alteracaoPendente` that waits for a decision. The prestadores_links
 * document links the steps: it holds the usage counts and the `retrato` of the last confirmed
 * face, which 'salvar' attaches to the request.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { MarcaDeEscrita } from '@nuvem/comum/valores'
import type { Transacao } from '@nuvem/servidor/banco'
import { funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { linkInvalido } from '@nuvem/servidor/links'
import { redeDe, Tentativas } from '@nuvem/servidor/tentativas'
import { z } from 'zod'
import type { PedidoPeloLink, Prestador } from '@/cadastro/prestador'
import { agoraEmISO } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { cpfValido } from '@/data/texto/documento'
import { conferirLinkDaPagina, quemTemLinkDaPagina } from '../../links/servidor/linkDaPagina'
import { comRecusa, comUso, salvouDemais, situacaoDoLink } from '../../links/tentativasDoLink'
import { textosDosEventos } from '../../noite/textosDosLinks'
import { fotosDoPedido } from '../../prestadores/fotosDoPedido'
import { finalEscondido } from '../../prestadores/pixDoPrestador'
import { fotoDoLink, largarFotosDoLink } from '../../prestadores/servidor/fotosDoPrestador'
import type { EventosConfig } from '../../tipos'
import { problemaDaChave } from '../cadastroPeloLink'
import { fichaCompletada, itensQueFaltam } from '../dadosQueFaltam'
import { pedidoDeTroca } from '../pedidoDeTroca'
import { ROSTO_NAO_CONFERE } from '../textosDaPagina'
import { conferirPasse } from './conferirPasse'
import { marcaDoAmbiente } from './marcaDoAmbiente'
import { reconhecerPeloCpf } from './pessoaDoCpf'
import { respostasDoPedido } from './respostasDoPedido'
import { CORPO_COM_ROSTO, guardarRetrato, rostoDoPedido } from './rostoDoPedido'

const porOrigem = new Tentativas(40, 10 * 60_000, 'resource-exhausted')
const FINALIDADE = 'atualizacao-do-prestador'
/** Depois de confirmar o rosto, o tempo para corrigir os dados. */
const MEIA_HORA_EM_DIAS = 1 / 48

const texto = (maximo: number) => z.string().max(maximo)

/**
 * 'salvar' carries no CPF or ficha id: whose data changes is taken from the passe alone, so the
 * page cannot choose another person.
 */
const entrada = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('abrir') }),
  z.object({ acao: z.literal('entrar'), cpf: texto(20), rosto: rostoDoPedido }),
  z.object({
    acao: z.literal('salvar'),
    passe: texto(64),
    ...respostasDoPedido,
    telefone: texto(30),
    /** Nulo: a chave fica como está. */
    pix: z
      .object({ tipo: z.enum(['cpf', 'celular', 'email', 'aleatoria']), chave: texto(100), titular: texto(160) })
      .nullable(),
  }),
])

const USOU_DEMAIS = 'Você já usou este link muitas vezes hoje. Tente amanhã.'

/**
 * Gives the text to show, or a falsy value when the person may go on. The half-hour block is
 * looked at before the daily limit, so it decides the wording when both apply.
 */
const fraseDaTrava = (situacao: ReturnType<typeof situacaoDoLink>) => {
  if (situacao.bloqueadoAte) return 'O rosto não conferiu várias vezes. Tente de novo daqui a meia hora.'
  return situacao.travadoHoje && USOU_DEMAIS
}

/** A pessoa vê o próprio cadastro; da chave e do telefone, só o fim: quem tem o celular dela na mão não os copia. */
const fichaNaPagina = (ficha: Prestador, config: EventosConfig) => ({
  nome: ficha.nome,
  funcoes: ficha.funcoes ?? [],
  digitados: {
    dataNascimento: ficha.dataNascimento,
    endereco: ficha.endereco,
    email: ficha.email,
    cnvNumero: ficha.cnvNumero,
    cnvValidade: ficha.cnvValidade,
    reciclagemValidade: ficha.reciclagemValidade,
  },
  extras: ficha.camposExtras ?? {},
  telefone: ficha.telefone ? finalEscondido(ficha.telefone) : '',
  pix: ficha.pixChave ? finalEscondido(ficha.pixChave) : '',
  pedidoPendente: !!ficha.alteracaoPendente,
  faltam: itensQueFaltam(ficha, config),
})

const APAGAR = new MarcaDeEscrita({ $m: 'apagar' })

/**
 * Runs inside the caller's transaction. The three reads and all the refusals come before the first
 * write; keep new checks above t.atualizar.
 */
async function salvar(
  t: Transacao,
  raiz: string,
  prestadorId: string,
  { digitados, extras, telefone, pix }: Extract<z.output<typeof entrada>, { acao: 'salvar' }>,
) {
  const caminho = `${raiz}/prestadores/${prestadorId}` as const
  const ficha = await t.ler(caminho)
  // A passe can outlive the ficha it was made for, so a ficha that is gone or has `juntadaEm` is
  // answered like an invalid link.
  if (!ficha || ficha.juntadaEm) throw linkInvalido()
  const config: EventosConfig = (await t.ler(`${raiz}/config/eventos`)) ?? {}
  const uso = `${raiz}/prestadores_links/${prestadorId}` as const
  const tentativas = await t.ler(uso)
  recusarSe(salvouDemais(tentativas) && USOU_DEMAIS)
  // The answers do not go through soOQueFalta here, so a field that is already filled can be
  // corrected.
  const feita = fichaCompletada(ficha, { digitados, extras }, config)
  if ('problema' in feita) throw recusa(feita.problema)
  const novoTelefone = telefone.trim()
  // An empty phone means no request about it. Otherwise only digits count: nine are refused, ten
  // pass.
  recusarSe(novoTelefone && soDigitos(novoTelefone).length < 10 && 'Telefone incompleto (use o DDD).')
  // For 'cpf' the key comes from the ficha and the typed one is ignored, so nobody can enter
  // another person's CPF this way. A ficha without a CPF gives '' and ends in the refusal below.
  const chave = pix && (pix.tipo === 'cpf' ? (ficha.cpf ?? '') : pix.chave.trim())
  recusarSe(pix && (chave ? problemaDaChave(pix.tipo, chave) : 'Escreva a chave PIX nova.'))
  const pede = !!pix || !!novoTelefone
  const pedido = pedidoDeTroca(ficha, {
    pix: pix && { tipo: pix.tipo, chave: chave!, titular: pix.titular.trim() },
    telefone: novoTelefone,
    foto: tentativas?.retrato,
  })
  // There are three outcomes. With neither key nor phone sent, `alteracaoPendente` is left as it
  // is; with a real difference, the new request replaces it; and when pedidoDeTroca returns null,
  // an earlier request is removed through APAGAR.
  const espera: PedidoPeloLink | undefined = pede && pedido ? { ...pedido, em: agoraEmISO() } : undefined
  t.atualizar(caminho, {
    ...feita.mudanca,
    ...(pede && (espera || ficha.alteracaoPendente) && { alteracaoPendente: espera ?? APAGAR }),
    atualizadoEm: new MarcaDeEscrita({ $m: 'hora' }),
  })
  t.gravar(uso, comUso(tentativas, 'salvamentos'))
  // The answer is built from a merged copy, without a second read. Here `alteracaoPendente:
  // undefined` has to override the old value, so that `pedidoPendente` turns false once a request
  // was undone.
  const depois = { ...ficha, ...feita.mudanca, ...(pede && { alteracaoPendente: espera }) }
  return {
    pagina: { ...fichaNaPagina(depois, config), esperaDecisao: !!espera },
    pedidoAnterior: ficha.alteracaoPendente,
  }
}

/** A página em que quem já trabalha corrige o próprio cadastro: o CPF diz de quem é, e o rosto prova. */
export default funcaoPublica({
  entrada: z.object({ orgId: texto(128), token: texto(64), pedido: entrada }),
  corpoMaximo: CORPO_COM_ROSTO,
  quemManda: quemTemLinkDaPagina('atualizacao'),
  async executar({ orgId, token, pedido: feito }, meios) {
    const { banco, origem, links } = meios
    const rede = redeDe(origem)
    // Each call is counted before the link is checked, so a wrong token also costs one. The unit
    // is given back once the call has proved itself: 'abrir' by the link, 'salvar' by the passe,
    // 'entrar' by the face. A refusal before that point keeps it spent.
    porOrigem.contar(rede)
    await conferirLinkDaPagina(banco, 'atualizacao', orgId, token)
    const raiz = `orgs/${orgId}`
    if (feito.acao === 'abrir') {
      porOrigem.devolver(rede)
      const config: EventosConfig = (await banco.ler(`${raiz}/config/eventos`)) ?? {}
      return {
        acao: 'abrir' as const,
        marca: await marcaDoAmbiente(banco, orgId),
        textos: textosDosEventos(config as Record<string, unknown>),
        campos: config.camposCadastro ?? [],
      }
    }
    if (feito.acao === 'salvar') {
      const { ambiente, alvo } = await conferirPasse(links, FINALIDADE, feito.passe, origem)
      // The passe names its own ambiente, so one issued for another organisation is refused even
      // when this page's token is valid.
      if (ambiente !== orgId) throw linkInvalido()
      porOrigem.devolver(rede)
      // The transaction only returns the earlier request. Its photos are handed to
      // largarFotosDoLink after it has ended, so a save that fails leaves them alone.
      const { pagina, pedidoAnterior } = await banco.transacao(t => salvar(t, raiz, alvo, feito))
      await largarFotosDoLink(meios, orgId, alvo, fotosDoPedido(pedidoAnterior))
      return { acao: 'salvar' as const, ...pagina }
    }

    const cpf = soDigitos(feito.cpf)
    // Mistyped digits stop here, before any face comparison, and do not count as a refusal against
    // a ficha.
    recusarSe(!cpfValido(cpf) && 'Confira o CPF — os números não fecham.')
    const doCpf = await reconhecerPeloCpf(meios, orgId, cpf, feito.rosto.descriptor)
    // Sem um rosto com que comparar, a tentativa não foi um erro de ninguém.
    if (!doCpf?.temRosto) throw recusa(ROSTO_NAO_CONFERE)
    const { ficha, confere } = doCpf
    const uso = `${raiz}/prestadores_links/${ficha.id}` as const
    // The transaction returns the refusal text instead of throwing it. A throw inside would undo
    // the write of comRecusa, and failed faces would never add up to a block; recusarSe throws
    // only after the count is stored.
    const frase = await banco.transacao(async t => {
      const tentativas = await t.ler(uso)
      const trava = fraseDaTrava(situacaoDoLink(tentativas, true))
      // The lock comes before `confere`: while it lasts even a matching face is turned away, and
      // the attempt writes nothing.
      if (trava) return trava
      t.gravar(uso, confere ? comUso(tentativas, 'confirmacoes') : comRecusa(tentativas))
      return confere ? '' : ROSTO_NAO_CONFERE
    })
    recusarSe(frase)
    porOrigem.devolver(rede)
    // Só quem mostrou o rosto por último pode pedir: o pedido leva esta foto.
    const destino = { ambiente: orgId, finalidade: FINALIDADE, alvo: ficha.id }
    // This has to happen before `retrato` is replaced; an older passe still valid in between could
    // send its request with the newer face.
    await links.revogar(destino)
    const retrato = await guardarRetrato(meios, fotoDoLink(orgId, ficha.id), feito.rosto.retrato)
    // Reading and replacing in one transaction gives back exactly the portrait that was replaced,
    // even when two entries for the same ficha overlap.
    const anterior = await banco.transacao(async t => {
      const guardado = await t.ler(uso)
      t.atualizar(uso, { retrato })
      return guardado?.retrato
    })
    await largarFotosDoLink(meios, orgId, ficha.id, [anterior])
    const config: EventosConfig = (await banco.ler(`${raiz}/config/eventos`)) ?? {}
    // Created last, so nobody holds a passe before the portrait that goes with it is stored.
    const passe = await links.criar(destino, MEIA_HORA_EM_DIAS)
    return { acao: 'entrar' as const, passe, ...fichaNaPagina(ficha, config) }
  },
})
