import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco, Registro } from '@nuvem/servidor/banco'
import type { Carta } from '@nuvem/servidor/correio/smtp'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { destinoDoEnvio } from '@/cadastro/clientes/contatosDoCliente'
import { lerClienteComContatos } from '@/cadastro/clientes/servidor/lerClienteComContatos'
import { mascarar } from '@/comunicacao/avisar/servidor/enviarAoCliente'
import { enviarAvisoOuRecusar, type PedidoDeAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { naData } from '@/data/passado/passado'
import type { Posto } from '@/escalas/tipos'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { CAMPO } from '@/sessao/permissoes/conjuntos'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { comPadroes } from '@/shell/identidade/identidade'
import { fichaDe } from '../../visitar/direitos'
import { lerExecucaoVisita } from '../../visitar/leitura'
import { duracaoEmTexto, type ExecucaoVisita, tempoSabido, type VisitaAoPosto } from '../../visitar/visitaEstado'
import { resumoParaOHistorico } from '../relatorio/visitaRelatorio'
import type { EnvioDoRelatorioDaVisita, QuemAbre, UltimoEnvio } from '../tipos'

export const FINALIDADE_DA_VISITA = 'relatorio-da-visita'
export const ENVIO_DA_VISITA = 'operacoes.relatorio-visita'
/** Contados do último envio. */
export const DIAS_DO_LINK = 90
export const UM_DIA = 86_400_000

/** É também o alvo do link: uma rota tem um relatório para cada posto. */
export const idDoEnvio = (execId: string, postoId: string): string => `${execId}__${postoId}`
export const caminhoDoEnvio = (raiz: string, id: string) => `${raiz}/visitas_envios/${id}` as const
/** Nenhuma regra de acesso a abre: os endereços são do cliente. */
export const caminhoDosLeitores = (raiz: string, id: string) => `${raiz}/visitas_leitores/${id}` as const
export const destinoDaVisita = (ambiente: string, id: string): DestinoDoLink => ({
  ambiente,
  finalidade: FINALIDADE_DA_VISITA,
  alvo: id,
})

export type Leitores = Partial<QuemAbre>

export interface VisitaDaRota {
  execucao: ExecucaoVisita
  postoId: string
  visita: VisitaAoPosto
}

export async function lerVisitaDaRota(
  { banco }: Pick<Meios, 'banco'>,
  raiz: string,
  execId: string,
  postoId: string,
): Promise<VisitaDaRota | null> {
  const guardada = await banco.ler(`${raiz}/visitas_execucoes/${execId}`)
  const execucao = guardada && lerExecucaoVisita(guardada, execId)
  const visita = execucao?.visitas.find(dela => dela.postoId === postoId)
  return execucao && visita ? { execucao, postoId, visita } : null
}

/** De quem era o posto no dia da visita; nulo, se era de outro e já não se sabe de quem. */
function clienteDaVisita(posto: Posto | null, { data, clientesIds }: ExecucaoVisita): string | null {
  const deHoje = posto?.clienteId || null
  // Uma rota antiga ainda cita o cliente que o posto tinha quando a marcaram: ela só responde se o posto não se lembra.
  if (posto?.anteriores?.some(({ campo }) => campo === 'clienteId')) return naData(posto, data).clienteId || deHoje
  return deHoje && clientesIds.length > 0 && !clientesIds.includes(deHoje) ? null : deHoje
}

/** A central, no que ela alcança, e o supervisor que fez a rota. */
export async function visitaNaMesa(
  { banco, ator }: { banco: Banco; ator: Ator },
  execId: string,
  postoId: string,
): Promise<VisitaDaRota & { clienteId: string | null }> {
  const raiz = `orgs/${ator.orgId}`
  const [achada, posto] = await Promise.all([
    lerVisitaDaRota({ banco }, raiz, execId, postoId),
    banco.ler(`${raiz}/postos/${postoId}`),
  ])
  // Pelo posto, e não pela rota: ela passa também pelos de outros clientes.
  const clienteId = (achada && clienteDaVisita(posto, achada.execucao)) || posto?.clienteId || null
  const dados = { postoId, clienteId }
  const daCentral = temPapel(ator, ...CAMPO) && estaAoAlcance('visitas_envios', ator, { id: execId, dados })
  const dele = !!achada && !!fichaDe(ator) && achada.execucao.supervisorId === fichaDe(ator)
  if (!achada || !(daCentral || dele)) throw recusa('Esta visita não existe mais.')
  return { ...achada, clienteId }
}

interface Pedido extends Pick<PedidoDeAviso, 'chave' | 'causadaPor'> {
  origem: UltimoEnvio['origem']
  porNome: string
  anexos?: Carta['anexos']
}

/**
 * Manda o relatório a quem o cliente do posto marcou para o receber. O cliente é o do posto, nunca o que a rota diz: ela
 * vem de um telefone, e mandaria a visita de um cliente a outro. O desfecho fica anotado, saia a carta ou não.
 */
export async function mandarRelatorioDaVisita(
  meios: Meios,
  ambiente: string,
  daRota: VisitaDaRota,
  { origem, porNome, anexos, chave, causadaPor }: Pedido,
): Promise<{ em: string; paraMascarado: string }> {
  const { banco, links, ajustes } = meios
  const { execucao, postoId, visita } = daRota
  const raiz = `orgs/${ambiente}`
  const id = idDoEnvio(execucao.id, postoId)
  const posto = await banco.ler(`${raiz}/postos/${postoId}`)
  const clienteId = clienteDaVisita(posto, execucao)
  const identidade = comPadroes(await banco.ler(`${raiz}/config/layout`))
  const destino = destinoDoEnvio(await lerClienteComContatos(banco, raiz, clienteId ?? undefined), ENVIO_DA_VISITA)
  const ultimo = { em: agoraEmISO(), origem, porNome, erro: '', paraMascarado: mascarar(destino.emails) }
  // O que se fez para um cliente não vai ao que ficou depois com o posto; ao de então, só por mão de alguém.
  const mudou = clienteId !== (posto?.clienteId || null) && (origem === 'automatico' || !clienteId)
  // O cliente anotado é quem abre o link.
  const deQuem = {
    execId: execucao.id,
    postoId,
    supervisorId: execucao.supervisorId,
    ...(!mudou && { clienteId }),
  }
  const anotar = (receberam: readonly string[], desfecho: Partial<EnvioDoRelatorioDaVisita>) =>
    banco.transacao(async t => {
      const envio = await t.ler(caminhoDoEnvio(raiz, id))
      const leitores = await t.ler(caminhoDosLeitores(raiz, id))
      // O link passa a dizer o nome e as visitas de outro cliente: quem o recebeu pelo de antes deixa de o abrir.
      const deOutro = !mudou && !!envio?.clienteId && envio.clienteId !== clienteId
      const { autorizados = [], abriram = [] } = (!deOutro && leitores) || {}
      if (receberam.length || deOutro)
        t.mesclar(caminhoDosLeitores(raiz, id), { autorizados: [...new Set([...autorizados, ...receberam])], abriram })
      t.mesclar(caminhoDoEnvio(raiz, id), { ...deQuem, ...desfecho })
    })
  try {
    recusarSe(mudou && 'Este posto mudou de cliente depois desta visita.')
    recusarSe(destino.motivo)
    recusarSe(!ajustes.enderecoPublico && !anexos?.length && 'O endereço público do sistema não está configurado.')
    const token = ajustes.enderecoPublico ? await links.criar(destinoDaVisita(ambiente, id), DIAS_DO_LINK) : null
    const tempo = tempoSabido(visita)
    const nome = posto?.nome || 'Posto'
    const { recusados } = await enviarAvisoOuRecusar(meios, {
      ambiente,
      aviso: ENVIO_DA_VISITA,
      chave,
      causadaPor,
      motivo: `visita:${id}`,
      origem: { colecao: 'postos', id: postoId },
      para: destino.emails,
      paraPorSetor: destino.porSetor,
      carta: {
        assunto: `Visita de supervisão — ${nome} — ${diaBr(execucao.data)}`,
        texto: [
          'Olá,',
          `${execucao.supervisorNome || 'O supervisor'} visitou ${nome} em ${diaBr(execucao.data)}${tempo ? ` e ficou ${duracaoEmTexto(tempo.minutos)} no local` : ''}.`,
          visita.resumo?.trim(),
          !!anexos?.length && 'O relatório está em anexo.',
          token &&
            `O relatório completo, com as fotos, está aqui:\n${enderecoDoRelatorio(ajustes.enderecoPublico!, token)}`,
          token && `Ele se abre com um código mandado ao seu e-mail, e o link vale por ${DIAS_DO_LINK} dias.`,
          identidade.nomeExibicao,
        ]
          .filter(Boolean)
          .join('\n\n'),
        ...(anexos && { anexos }),
      },
    })
    const receberam = destino.emails.filter(email => !recusados.includes(email))
    const paraMascarado = mascarar(receberam)
    await anotar(
      receberam.map(email => email.toLowerCase()),
      {
        resumo: resumoParaOHistorico(execucao, visita),
        ultimo: { ...ultimo, ok: true, paraMascarado },
        ...(token && { temLink: true, linkAte: new Date(Date.now() + DIAS_DO_LINK * UM_DIA).toISOString() }),
      },
    )
    return { em: ultimo.em, paraMascarado }
  } catch (erro) {
    await anotar([], { ultimo: { ...ultimo, ok: false, erro: motivoDoErro(erro) } })
    throw erro
  }
}

export const enderecoDoRelatorio = (sistema: string, token: string): string => `${sistema}/relatorio-da-visita/${token}`

export type EnvioGuardado = Registro<EnvioDoRelatorioDaVisita>
