import { novoId } from '@nuvem/comum/caminhos'
import { recusa } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import type { Carta } from '@nuvem/servidor/correio/smtp'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { resumoDe } from '@nuvem/servidor/segredos'
import { Tentativas } from '@nuvem/servidor/tentativas'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import type { AvisoDoSistema, IdDoAviso } from '@/data/salas/aviso'
import { comInicialMaiuscula, comPontoFinal } from '@/data/texto/basico'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { atoresDoAmbiente, quemAindaOuve } from '@/sessao/servidor/quemAlcanca'
import { avisosPorId } from '../catalogoDeAvisos'
import { CAUSADOS_POR_DIA, LIMITE_DE_QUEM_GRAVOU, LIMITE_DO_DIA } from '../classificarFalhaDeEmail'
import {
  avisoDesligado,
  type DocumentosDaConfig,
  destinatariosDoAviso,
  ehDeContaBloqueada,
  enderecosDe,
  normalizarConfigDaComunicacao,
} from '../configDaComunicacao'
import {
  ALERTA_DO_LIMITE,
  type DesfechoDoEnvio,
  DOCUMENTO_DA_COMUNICACAO,
  DOCUMENTO_DO_EMAIL,
  type EmailEnviado,
} from '../tipos'
import { caminhoDasCartasDoDia } from './cartasDoDia'
import { type ContaDoAviso, contasDoAviso, semComoEnviar } from './contasDoAmbiente'
import { donosDaOrigem, type OrigemDoEnvio } from './donosDaOrigem'
import { MOTIVOS_DA_CARTA, mandarCarta, textoDoErro } from './mandarCarta'
import { podeIrMaisTarde } from './podeIrMaisTarde'

export interface PedidoDeAviso {
  ambiente: string
  aviso: IdDoAviso
  /** De cada uma sai uma carta só, por mais que se peça. Sem ela, cada pedido é uma carta. */
  chave?: string
  /** O que causou a carta, se a chave não o diz: "fatura:123". */
  motivo?: string
  origem?: OrigemDoEnvio
  /**
   * A conta que gravou o registro de que a carta sai por si: uma só não gasta as de todos. Não vai no que alguém pede numa tela, nem
   * no que uma rotina manda.
   */
  causadaPor?: string | undefined
  /** A empresa por que a carta fala, se não é a do registro de `origem`: pela conta do servidor, é ela que lê a resposta. */
  empresaId?: string | undefined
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
  /** `reservarAvisoDeAcesso` já a contou entre as de hoje. */
  jaContada?: true
}

type Registro = Omit<EmailEnviado, 'id'>

const SEM_EMAIL = 'sem-email'
const SEM_CONTA = 'não configurado'
/** De mais do que isto não precisa quem prova um endereço: uma ficha com trezentos mandaria um código a cada um. */
const ENDERECOS_POR_PROVA = 5
const causadas = new Tentativas(CAUSADOS_POR_DIA, 86_400_000)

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
  const colecao = `orgs/${ambiente}/usuarios` as const
  const papeis = [...(cfg.avisos[aviso.id]?.destinatarios?.papeis ?? []), 'Admin']
  const dosPapeis = await meios.banco.buscar(colecao, { filtros: [['role', 'in', papeis]] })
  const atores = podeVer ? (await atoresDoAmbiente(meios, ambiente)).filter(podeVer) : null
  const usuarios = atores ? dosPapeis.filter(({ id }) => atores.some(({ uid }) => uid === id)) : dosPapeis
  const { emails } = destinatariosDoAviso({ cfg, aviso, docs, usuarios, legado })
  // O que se escreveu à mão fica na lista quando a pessoa sai.
  const donos = await meios.banco.buscar(colecao, { filtros: [['email', 'in', emails]] })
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

function seForUmSo(donos: readonly string[] = []): string | undefined {
  const [um, outro] = new Set(donos.filter(Boolean))
  return outro ? undefined : um
}

/** O registro do histórico é também o que faz sair uma carta só. Sem `semMandar`, é a vez desta. */
function reservar(
  banco: Banco,
  caminho: `${string}/emails_enviados/${string}`,
  registro: Registro,
  impedimento: Impedimento | null,
): Promise<{ semMandar: DesfechoDoEnvio } | { semMandar?: undefined; jaContada: boolean }> {
  return banco.transacao(async t => {
    const anterior = await t.ler(caminho)
    if (anterior?.ok) return { semMandar: { ok: true } }
    if (anterior?.incerto) return { semMandar: { ok: false, motivo: MOTIVOS_DA_CARTA.incerta } }
    if (!impedimento) {
      // Até a resposta chegar, vale o que se saberia se o servidor caísse agora.
      t.gravar(caminho, { ...registro, incerto: true, erro: MOTIVOS_DA_CARTA.incerta } satisfies Registro)
      return { jaContada: anterior?.contadaEm === hoje() && anterior.para === registro.para }
    }
    const { motivo, ...bloqueio } = impedimento
    if (motivo !== SEM_EMAIL) t.gravar(caminho, { ...registro, ...bloqueio, erro: motivo } satisfies Registro)
    return { semMandar: { ok: false, ...impedimento } }
  })
}

/** Uma vez por dia, os administradores ouvem-no; a plataforma, enquanto as cartas da empresa não voltarem a sair. */
async function dizerDoLimite(meios: Meios, ambiente: string): Promise<void> {
  const frase = comPontoFinal(comInicialMaiuscula(LIMITE_DO_DIA))
  await meios.alertas.levantar(ALERTA_DO_LIMITE, ambiente, frase, 'atencao')
  const doDia = await meios.banco.ler(caminhoDasCartasDoDia(ambiente))
  if (!doDia || doDia.dito) return
  const administradores = (await atoresDoAmbiente(meios, ambiente)).filter(quem => temPapel(quem, 'Admin'))
  const desfecho = await enviarAviso(meios, {
    ambiente,
    aviso: 'sistema.limite-de-emails',
    chave: `limite-de-emails/${doDia.dia}`,
    para: administradores.flatMap(({ perfil }) => perfil?.email ?? []),
    carta: { assunto: 'Os e-mails de hoje acabaram', texto: frase },
  })
  if (desfecho.ok || !podeIrMaisTarde(desfecho.motivo))
    await meios.banco.mesclar(caminhoDasCartasDoDia(ambiente), { dito: true })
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
  const todos = await quemRecebe(meios, pedido, aviso, central)
  const contas = contasDoAviso(meios, central.cfg, aviso, central.docs[DOCUMENTO_DO_EMAIL] ?? null, soPor)
  const para = aviso.provaOEndereco && !contas[0]?.id ? todos.slice(0, ENDERECOS_POR_PROVA) : todos
  const quemCausou = pedido.causadaPor && `${ambiente} ${pedido.causadaPor}`
  const impedimento =
    impedimentoDe(para, contas, avisoDesligado(aviso, central.cfg, central.docs)) ??
    (quemCausou && causadas.esgotou(quemCausou) ? { motivo: LIMITE_DE_QUEM_GRAVOU } : null)

  const caminho = `orgs/${ambiente}/emails_enviados/${chave ? `c${resumoDe(chave)}` : novoId()}` as const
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
  const vez = await reservar(banco, caminho, registro, impedimento)
  if (vez.semMandar) return vez.semMandar

  if (quemCausou) causadas.contar(quemCausou, para.length, Number.POSITIVE_INFINITY)
  const jaContada = vez.jaContada || !!pedido.jaContada
  const porMandar = {
    ambiente,
    aviso,
    cfg: central.cfg,
    // O endereço costuma vir de um campo em que se escreve de tudo, e ninguém responde a "rh@… / (21) 3333-0101".
    carta: { ...carta, para, responderPara: enderecosDe(carta.responderPara)[0] },
    empresaId: pedido.empresaId || seForUmSo(registro.donos?.empresas),
    clienteId: seForUmSo(registro.donos?.clientes),
    jaContada,
  }
  const { conta, resposta, contada } = await mandarCarta(meios, porMandar, contas)
  const saida = { ...registro, de: conta.email, em: agoraEmISO() }
  if (resposta.situacao !== 'aceita') {
    const incerto = resposta.situacao === 'incerta' && { incerto: true }
    const naConta = contada && { contadaEm: hoje() }
    const erro = textoDoErro(resposta.erro)
    const motivo = MOTIVOS_DA_CARTA[resposta.situacao]
    if (quemCausou && podeIrMaisTarde(motivo)) causadas.devolver(quemCausou, para.length)
    await banco.gravar(caminho, { ...saida, ...incerto, ...naConta, erro } satisfies Registro)
    if (resposta.situacao === 'limite' && !aviso.noLimiteDoDia) await dizerDoLimite(meios, ambiente)
    return { ok: false, motivo }
  }
  const { recusados } = resposta
  const queReceberam = (emails: readonly string[]) => emails.filter(email => !recusados.includes(email))
  const porSetor = paraPorSetor
    ?.map(({ setor, emails }) => ({ setor, emails: queReceberam(emails) }))
    .filter(({ emails }) => emails.length > 0)
  const receberam = { para: queReceberam(para).join(', '), ...(porSetor && { paraPorSetor: porSetor }) }
  const reserva = conta !== contas[0] && { reserva: true }
  await banco.gravar(caminho, { ...saida, ...reserva, ...receberam, ok: true } satisfies Registro)
  if (!aviso.noLimiteDoDia) await meios.alertas.resolver(ALERTA_DO_LIMITE, ambiente)
  return { ok: true, ...(recusados.length > 0 && { recusados }) }
}

/** O motivo de uma carta não ter saído, como se lê numa tela. */
export const motivoPorExtenso = (motivo: string): string =>
  motivo === SEM_EMAIL ? 'não há um endereço que receba' : motivo

/** Para quem espera na tela: lança o porquê quando ninguém recebeu; se alguém recebeu, diz quem ficou de fora. */
export async function enviarAvisoOuRecusar(meios: Meios, pedido: PedidoDeAviso): Promise<{ recusados: string[] }> {
  const desfecho = await enviarAviso(meios, pedido)
  if (desfecho.ok) return { recusados: desfecho.recusados ?? [] }
  if (desfecho.motivo === SEM_CONTA) throw semComoEnviar()
  throw recusa(`Falha ao enviar o e-mail: ${motivoPorExtenso(desfecho.motivo)}.`)
}
