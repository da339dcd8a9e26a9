import { MOTIVOS_DO_CORREIO } from '@nuvem/servidor/correio/correio'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { destinoDoEnvio, type GrupoDeDestino } from '@/cadastro/clientes/contatosDoCliente'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import type { DesfechoDoEnvio } from '@/comunicacao/avisar/tipos'
import type { Dia } from '@/data/calendario/dias'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { comPadroes } from '@/shell/identidade/identidade'
import { comoSeDisse, type JanelaDita, type NoiteContada, noitesPorCorrigir } from '../resumoDaNoite'

const RESUMO_DAS_RONDAS = 'operacoes.resumo-rondas'

export const ULTIMA_HORA = 23
/** A esta hora, o telefone de quem largou o turno já teve sinal: o que ainda falta não vem. */
const HORA_DA_CORRECAO = 12

interface CartaDaNoite {
  ambiente: string
  clienteId: string
  /** De cada uma sai uma carta só. */
  chave: string
  assunto: string
  paragrafos: string[]
  porSetor: GrupoDeDestino[]
}

/** Quem hoje recebe o resumo deste cliente: ninguém, se ele já não o é. */
async function quemRecebe({ banco }: Meios, { ambiente, clienteId }: Noite): Promise<GrupoDeDestino[]> {
  const cliente = await lerClienteComContatos(banco, `orgs/${ambiente}`, clienteId)
  return cliente?.status === 'Inativo' ? [] : destinoDoEnvio(cliente, RESUMO_DAS_RONDAS).porSetor
}

const emailsDe = (porSetor: readonly GrupoDeDestino[]) => porSetor.flatMap(({ emails }) => emails)

async function escrever(meios: Meios, carta: CartaDaNoite): Promise<DesfechoDoEnvio> {
  const { ambiente, clienteId, chave, assunto, paragrafos, porSetor } = carta
  const { nomeExibicao } = comPadroes(await meios.banco.ler(`orgs/${ambiente}/config/layout`))
  return enviarAviso(meios, {
    ambiente,
    aviso: RESUMO_DAS_RONDAS,
    chave,
    origem: { colecao: 'clientes', id: clienteId },
    para: emailsDe(porSetor),
    paraPorSetor: porSetor,
    carta: { assunto, texto: ['Olá,', ...paragrafos, nomeExibicao].join('\n\n') },
  })
}

/** O último resumo que o cliente recebeu; só o servidor o lê. */
export interface ResumoDito {
  data: Dia
  janelas: JanelaDita[]
  /** A quem se disse: só a esses se corrige. */
  para: string[]
  /** O que se disse já não é assim, e espera-se pelo que ainda pode chegar: a correção é uma só. */
  porCorrigir: boolean
  corrigido?: boolean
  /** O correio estava em baixo, e nada se disse ainda: tenta-se a cada hora do dia. */
  porMandar?: true
}
export const caminhoDoDito = (raiz: string, clienteId: string) => `${raiz}/rondas_resumos_ditos/${clienteId}` as const

interface Noite {
  ambiente: string
  clienteId: string
  data: Dia
  hora: number
  noites: readonly NoiteContada[]
}

const comoSeLeem = (noites: readonly NoiteContada[]) => noites.map(({ frases }) => frases.join('\n'))
const faltaNoticia = ({ noites }: Noite) => noites.some(({ semNoticia }) => semNoticia)
const tituloDe = (data: Dia) => `Rondas: a noite de ${diaBr(data)}`
const chaveDe = ({ clienteId, data }: Noite) => `resumo-rondas/${clienteId}/${data}`

async function mandarResumo(meios: Meios, noite: Noite): Promise<void> {
  const { ambiente, clienteId, data, hora, noites } = noite
  const contado = `Contado às ${horaDoInstante(Date.now())}, com o que os aparelhos tinham entregado até essa hora.`
  const podeMudar =
    'Um que tenha ficado sem sinal ainda pode entregar o que registrou: se mudar o que está acima, mandamos hoje uma correção.'
  const porSetor = await quemRecebe(meios, noite)
  if (!porSetor.length) return
  const caminho = caminhoDoDito(`orgs/${ambiente}`, clienteId)
  const dito: ResumoDito = { data, janelas: noites.map(comoSeDisse), para: emailsDe(porSetor), porCorrigir: false }
  // Antes de mandar: se o servidor parar a meio, ou o correio não confirmar, o que se leu ainda se pode corrigir.
  await meios.banco.gravar(caminho, dito)
  const desfecho = await escrever(meios, {
    ambiente,
    clienteId,
    porSetor,
    chave: chaveDe(noite),
    assunto: tituloDe(data),
    paragrafos: [
      `Assim ficaram os pontos base na noite de ${diaBr(data)}.`,
      ...comoSeLeem(noites),
      faltaNoticia(noite) && hora < ULTIMA_HORA ? `${contado} ${podeMudar}` : contado,
    ],
  })
  if (desfecho.ok || desfecho.motivo === MOTIVOS_DO_CORREIO.incerta) return
  if (desfecho.bloqueado) await meios.banco.apagar(caminho)
  else await meios.banco.mesclar(caminho, { porMandar: true })
}

async function corrigirResumo(meios: Meios, noite: Noite, dito: ResumoDito): Promise<void> {
  const { ambiente, clienteId, data, hora } = noite
  const outras = noitesPorCorrigir(dito.janelas, noite.noites)
  const porSetor = (await quemRecebe(meios, noite))
    .map(({ setor, emails }) => ({ setor, emails: emails.filter(email => dito.para.includes(email)) }))
    .filter(({ emails }) => emails.length > 0)
  const corrigido =
    outras.length > 0 &&
    porSetor.length > 0 &&
    (hora >= HORA_DA_CORRECAO || !faltaNoticia(noite)) &&
    (
      await escrever(meios, {
        ambiente,
        clienteId,
        porSetor,
        chave: `${chaveDe(noite)}/correcao`,
        assunto: `Correção — ${tituloDe(data)}`,
        paragrafos: [
          'Um aparelho que estava sem sinal só entregou o que registrou depois do resumo que mandamos. Vale o que está aqui:',
          ...comoSeLeem(outras),
        ],
      })
    ).ok
  const porCorrigir = outras.length > 0 && !corrigido
  await meios.banco.mesclar(caminhoDoDito(`orgs/${ambiente}`, clienteId), { porCorrigir, corrigido })
}

/** O resumo da manhã, e a correção dele se um telefone entregou tarde o que mostra outra noite. */
export async function contarAoCliente(meios: Meios, noite: Noite, dito: ResumoDito | null): Promise<void> {
  if (!dito || dito.porMandar) await mandarResumo(meios, noite)
  else if (!dito.corrigido) await corrigirResumo(meios, noite, dito)
}
