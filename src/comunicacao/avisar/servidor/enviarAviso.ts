import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { MOTIVOS_DO_CORREIO } from '@nuvem/servidor/correio/correio'
import type { Carta, RespostaDoSmtp } from '@nuvem/servidor/correio/smtp'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { AvisoDoSistema, IdDoAviso } from '@/data/salas/aviso'
import type { Ator } from '@/sessao/permissoes/ator'
import { atoresDoAmbiente, quemAindaOuve } from '@/sessao/servidor/quemAlcanca'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { avisosPorId } from '../catalogoDeAvisos'
import { classificarFalhaDeEmail } from '../classificarFalhaDeEmail'
import {
  avisoDesligado,
  type DocumentosDaConfig,
  destinatariosDoAviso,
  ehDeContaBloqueada,
  enderecosDe,
  normalizarConfigDaComunicacao,
} from '../configDaComunicacao'
import {
  type ConfigDaComunicacao,
  type DesfechoDoEnvio,
  DOCUMENTO_DA_COMUNICACAO,
  DOCUMENTO_DO_EMAIL,
  type EmailEnviado,
} from '../tipos'
import { abrirConta, type ContaDoAviso, contasDoAviso, semComoEnviar } from './contasDoAmbiente'
import { donosDaOrigem, type OrigemDoEnvio } from './donosDaOrigem'

export interface PedidoDeAviso {
  ambiente: string
  aviso: IdDoAviso
  /** De cada uma sai uma carta só, por mais que se peça. Sem ela, cada pedido é uma carta. */
  chave?: string
  /** O que causou a carta, se a chave não o diz: "fatura:123". */
  motivo?: string
  origem?: OrigemDoEnvio
  /** O assunto fica no histórico: nunca leva um código. */
  carta: Omit<Carta, 'para'>
  /** Os de fora. Quem é da empresa vem do próprio aviso. */
  para?: string | readonly string[]
  paraPorSetor?: EmailEnviado['paraPorSetor']
  /** Sai por esta conta, ou não sai: é ela que se está experimentando. */
  soPor?: string
  /** A lista de sempre de um aviso a gente da empresa, quando ela não está em `config`. */
  legado?: readonly string[]
  /** Dos escolhidos pelo papel, só recebe quem passa aqui: a carta diz nomes ou valores que nem todos podem ver. */
  podeVer?: (quem: Ator) => boolean
}

type Registro = Omit<EmailEnviado, 'id'>

const SEM_EMAIL = 'sem-email'
const SEM_CONTA = 'não configurado'
const MAIOR_ERRO = 500

const textoDo = (erro: unknown) => (erro instanceof Error ? erro.message : String(erro)).slice(0, MAIOR_ERRO)

async function lerCentral(banco: Banco, ambiente: string, { interruptor, destinos }: AvisoDoSistema) {
  const raiz = `orgs/${ambiente}`
  const ids = [DOCUMENTO_DA_COMUNICACAO, DOCUMENTO_DO_EMAIL, interruptor?.doc, destinos?.lista?.doc]
  const lidos = ids.flatMap(id => (id ? [banco.ler(`${raiz}/config/${id}`).then(doc => [id, doc] as const)] : []))
  const privado = destinos && (await banco.ler(`${raiz}/config_privada/${DOCUMENTO_DA_COMUNICACAO}`))
  const docs: DocumentosDaConfig = Object.fromEntries(await Promise.all(lidos))
  return { docs, cfg: normalizarConfigDaComunicacao(docs[DOCUMENTO_DA_COMUNICACAO], privado) }
}

type Central = Awaited<ReturnType<typeof lerCentral>>

async function quemRecebe(
  meios: Meios,
  { ambiente, para, legado, podeVer }: PedidoDeAviso,
  aviso: AvisoDoSistema,
  { docs, cfg }: Central,
): Promise<readonly string[]> {
  if (!aviso.destinos) return enderecosDe(para)
  const colecao = `orgs/${ambiente}/usuarios`
  const papeis = [...(cfg.avisos[aviso.id]?.destinatarios?.papeis ?? []), 'Admin']
  const dosPapeis = await meios.banco.buscar<PerfilDeUsuario>(colecao, { filtros: [['role', 'in', papeis]] })
  const atores = podeVer ? (await atoresDoAmbiente(meios, ambiente)).filter(podeVer) : null
  const usuarios = atores ? dosPapeis.filter(({ id }) => atores.some(({ uid }) => uid === id)) : dosPapeis
  const { emails } = destinatariosDoAviso({ cfg, aviso, docs, usuarios, legado })
  // O que se escreveu à mão fica na lista quando a pessoa sai.
  const donos = await meios.banco.buscar<PerfilDeUsuario>(colecao, { filtros: [['email', 'in', emails]] })
  const administradores = usuarios.filter(({ ativo, role }) => ativo && role === 'Admin').map(({ email }) => email)
  return quemAindaOuve(emails, email => !ehDeContaBloqueada(email, donos), enderecosDe(administradores))
}

interface Impedimento {
  motivo: string
  bloqueado?: true
}

function impedimentoDe(
  para: readonly string[],
  contas: readonly ContaDoAviso[],
  desligado: string | null,
): Impedimento | null {
  if (!para.length) return { motivo: SEM_EMAIL }
  if (desligado) return { motivo: desligado, bloqueado: true }
  return contas.length ? null : { motivo: SEM_CONTA }
}

/** O registro do histórico é também o que faz sair uma carta só. Nulo: é a vez desta. */
function reservar(
  banco: Banco,
  caminho: string,
  registro: Registro,
  impedimento: Impedimento | null,
): Promise<DesfechoDoEnvio | null> {
  return banco.transacao(async t => {
    const anterior = await t.ler<EmailEnviado>(caminho)
    if (anterior?.ok) return { ok: true }
    if (anterior?.incerto) return { ok: false, motivo: MOTIVOS_DO_CORREIO.incerta }
    if (!impedimento) {
      // Até a resposta chegar, vale o que se saberia se o servidor caísse agora.
      t.gravar(caminho, { ...registro, incerto: true, erro: MOTIVOS_DO_CORREIO.incerta } satisfies Registro)
      return null
    }
    const { motivo, ...bloqueio } = impedimento
    if (motivo !== SEM_EMAIL) t.gravar(caminho, { ...registro, ...bloqueio, erro: motivo } satisfies Registro)
    return { ok: false, ...impedimento }
  })
}

/** A central mostra como cada conta saiu da última vez; o defeito de uma carta não é da conta. */
async function anotarSaude(
  banco: Banco,
  ambiente: string,
  { saude }: ConfigDaComunicacao,
  { id }: ContaDoAviso,
  resposta: RespostaDoSmtp,
): Promise<void> {
  if (!id || resposta.situacao === 'incerta') return
  const falha = resposta.situacao === 'aceita' ? null : classificarFalhaDeEmail(textoDo(resposta.erro))
  if (falha ? !falha.daConexao : saude[id]?.situacao === 'ok') return
  const agora = { situacao: falha ? 'erro' : 'ok', motivo: falha?.texto ?? '', em: agoraEmISO() }
  await banco.mesclar(`orgs/${ambiente}/config/${DOCUMENTO_DA_COMUNICACAO}`, { saude: { [id]: agora } })
}

/** Passa à conta seguinte só quando a carta certamente não saiu. */
async function mandar(
  meios: Meios,
  ambiente: string,
  cfg: ConfigDaComunicacao,
  contas: readonly ContaDoAviso[],
  carta: Carta,
): Promise<{ conta: ContaDoAviso; resposta: RespostaDoSmtp }> {
  const [conta, ...outras] = contas as [ContaDoAviso, ...ContaDoAviso[]]
  const resposta = await abrirConta(meios, ambiente, conta).then(
    aberta => meios.correio.tentar(carta, aberta),
    (erro: Error) => ({ situacao: 'sem-resposta', erro }) as const,
  )
  await anotarSaude(meios.banco, ambiente, cfg, conta, resposta)
  const { situacao } = resposta
  if (situacao === 'aceita' || situacao === 'incerta' || !outras.length) return { conta, resposta }
  const pelaReserva = await mandar(meios, ambiente, cfg, outras, carta)
  // Uma reserva que já não manda nada, como a de senha vencida, não faz desistir do que a primeira só adiou.
  return situacao === 'adiada' && pelaReserva.resposta.situacao === 'recusada' ? { conta, resposta } : pelaReserva
}

/**
 * Todo e-mail de um ambiente sai por aqui: com o interruptor, o remetente e os destinatários que a Central de Comunicação
 * tem para o aviso, e um registro no histórico. O que certamente não saiu pode ser pedido de novo com a mesma chave; na
 * dúvida, não se repete.
 */
export async function enviarAviso(meios: Meios, pedido: PedidoDeAviso): Promise<DesfechoDoEnvio> {
  const { banco } = meios
  const { ambiente, chave, carta, paraPorSetor, soPor } = pedido
  const aviso = avisosPorId.get(pedido.aviso)
  if (!aviso) throw new Error(`Nenhuma sala declara o aviso "${pedido.aviso}".`)
  const central = await lerCentral(banco, ambiente, aviso)
  const para = await quemRecebe(meios, pedido, aviso, central)
  const contas = contasDoAviso(meios, central.cfg, aviso, central.docs[DOCUMENTO_DO_EMAIL] ?? null, soPor)
  const impedimento = impedimentoDe(para, contas, avisoDesligado(aviso, central.cfg, central.docs))

  const caminho = `orgs/${ambiente}/emails_enviados/${chave ? `c${resumoDe(chave)}` : novoId()}`
  const registro: Registro = {
    aviso: aviso.id,
    motivo: pedido.motivo ?? chave ?? '',
    area: aviso.area,
    assunto: carta.assunto,
    para: para.join(', '),
    ...(paraPorSetor && { paraPorSetor }),
    ...(await donosDaOrigem(banco, ambiente, pedido.origem)),
    de: contas[0]?.email ?? '',
    em: agoraEmISO(),
    ok: false,
  }
  const semMandar = await reservar(banco, caminho, registro, impedimento)
  if (semMandar) return semMandar

  const { conta, resposta } = await mandar(meios, ambiente, central.cfg, contas, { ...carta, para })
  const saida = { ...registro, de: conta.email, em: agoraEmISO() }
  if (resposta.situacao !== 'aceita') {
    const incerto = resposta.situacao === 'incerta' && { incerto: true }
    await banco.gravar(caminho, { ...saida, ...incerto, erro: textoDo(resposta.erro) } satisfies Registro)
    return { ok: false, motivo: MOTIVOS_DO_CORREIO[resposta.situacao] }
  }
  const { recusados } = resposta
  const receberam = para.filter(email => !recusados.includes(email)).join(', ')
  const reserva = conta !== contas[0] && { reserva: true }
  await banco.gravar(caminho, { ...saida, ...reserva, ok: true, para: receberam } satisfies Registro)
  return { ok: true, ...(recusados.length > 0 && { recusados }) }
}

/** Para quem espera na tela: lança o porquê quando ninguém recebeu; se alguém recebeu, diz quem ficou de fora. */
export async function enviarAvisoOuRecusar(meios: Meios, pedido: PedidoDeAviso): Promise<{ recusados: string[] }> {
  const desfecho = await enviarAviso(meios, pedido)
  if (desfecho.ok) return { recusados: desfecho.recusados ?? [] }
  if (desfecho.motivo === SEM_CONTA) throw semComoEnviar()
  const porque = desfecho.motivo === SEM_EMAIL ? 'não há um endereço que receba' : desfecho.motivo
  throw recusa(`Falha ao enviar o e-mail: ${porque}.`)
}
