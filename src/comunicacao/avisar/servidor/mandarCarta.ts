import type { Banco } from '@nuvem/servidor/banco'
import { MOTIVOS_DO_CORREIO } from '@nuvem/servidor/correio/correio'
import type { Carta, RespostaDoSmtp } from '@nuvem/servidor/correio/smtp'
import type { Meios } from '@nuvem/servidor/funcoes/funcao'
import { empresasAtivas } from '@/cadastro/empresas/empresasAtivas'
import { agoraEmISO } from '@/data/calendario/fuso'
import type { AvisoDoSistema } from '@/data/salas/aviso'
import { lerNomeRegistrado } from '@/shell/identidade/servidor/lerNomeDaCasa'
import { classificarFalhaDeEmail, ehLimiteDaConta, LIMITE_DO_DIA, LIMITE_DO_PROVEDOR } from '../classificarFalhaDeEmail'
import { enderecosDe } from '../configDaComunicacao'
import { type ConfigDaComunicacao, DOCUMENTO_DA_COMUNICACAO } from '../tipos'
import { type ContadorDoDia, contarNoDia, contarQuemRecebeCodigo, devolverAoDia } from './cartasDoDia'
import { abrirConta, type ContaDoAviso } from './contasDoAmbiente'

/** "limite": a empresa já mandou hoje o que cabe na conta do servidor; "cheia": a conta por onde ia não leva mais por agora. */
type Resposta = RespostaDoSmtp | { situacao: 'limite' | 'cheia'; erro: unknown }

export const MOTIVOS_DA_CARTA = { ...MOTIVOS_DO_CORREIO, limite: LIMITE_DO_DIA, cheia: LIMITE_DO_PROVEDOR }

export interface CartaPorMandar {
  ambiente: string
  aviso: AvisoDoSistema
  cfg: ConfigDaComunicacao
  carta: Carta & { para: readonly string[] }
  /** A empresa por que a carta fala, se se sabe. */
  empresaId: string | undefined
  /** O cliente de que ela fala: sem se saber a empresa, é a que o atende. */
  clienteId: string | undefined
  /** Já entrou na conta de hoje. */
  jaContada: boolean
}

interface CartaTentada {
  conta: ContaDoAviso
  resposta: Resposta
  /** Ficou na conta de hoje, tenha ou não saído. */
  contada?: boolean
}

const MAIOR_ERRO = 500
/** O que o servidor de e-mail disse. É o cliente que o escolhe: uma resposta sem fim levava minutos a classificar, com todos à espera. */
export const textoDoErro = (erro: unknown) => (erro instanceof Error ? erro.message : String(erro)).slice(0, MAIOR_ERRO)

const semResposta = (erro: Error): Resposta => ({ situacao: 'sem-resposta', erro })

/** O defeito é da conta, e não desta carta: por ela não sai nenhuma. A ligação que caiu no fim pode tê-la entregado. */
const falhouAConta = (resposta: Resposta): boolean =>
  resposta.situacao !== 'aceita' &&
  resposta.situacao !== 'incerta' &&
  classificarFalhaDeEmail(textoDoErro(resposta.erro)).daConexao

/** Que a conta chegou ao limite do dia, uns provedores dizem-no com o código do que é para sempre, e outros com o do que passa. */
const lida = (resposta: RespostaDoSmtp): Resposta =>
  (resposta.situacao === 'recusada' || resposta.situacao === 'adiada') && ehLimiteDaConta(textoDoErro(resposta.erro))
    ? { ...resposta, situacao: 'cheia' }
    : resposta

/** A central mostra como cada conta saiu da última vez. */
async function anotarSaude(
  banco: Banco,
  ambiente: string,
  { saude }: ConfigDaComunicacao,
  { id }: ContaDoAviso,
  resposta: Resposta,
): Promise<void> {
  if (!id || resposta.situacao === 'incerta') return
  const falha = resposta.situacao === 'aceita' ? null : classificarFalhaDeEmail(textoDoErro(resposta.erro))
  if (falha ? !falha.daConexao : saude[id]?.situacao === 'ok') return
  const agora = { situacao: falha ? 'erro' : 'ok', motivo: falha?.texto ?? '', em: agoraEmISO() }
  await banco.mesclar(`orgs/${ambiente}/config/${DOCUMENTO_DA_COMUNICACAO}`, { saude: { [id]: agora } })
}

const contadorDo = ({ noLimiteDoDia }: AvisoDoSistema): ContadorDoDia | null =>
  noLimiteDoDia === 'fora' ? null : noLimiteDoDia === 'a-parte' ? 'avisosDeAcesso' : 'cartas'

const levaUmCodigo = ({ noLimiteDoDia, provaOEndereco }: AvisoDoSistema): boolean =>
  noLimiteDoDia === 'fora' && provaOEndereco === true

/**
 * A quem chega a resposta a uma carta da conta do servidor: sem isto, ia para quem cuida dele. Esse é quem a deve ler no que é da
 * plataforma; e a resposta a um código, ou a um link que prova um endereço, cita-o: não vai à caixa da empresa.
 */
async function aQuemSeResponde(
  { banco }: Meios,
  { ambiente, aviso, carta, empresaId, clienteId }: CartaPorMandar,
): Promise<string | undefined> {
  if (aviso.provaOEndereco || aviso.noLimiteDoDia === 'fora') return undefined
  if (carta.responderPara) return carta.responderPara
  const empresas = await banco.buscar(`orgs/${ambiente}/empresas`)
  const contratos =
    !empresaId && clienteId
      ? await banco.buscar(`orgs/${ambiente}/contratos`, { filtros: [['clienteId', '==', clienteId]] })
      : []
  const atendem = contratos.filter(({ status }) => status !== 'Encerrado').map(contrato => contrato.empresaId)
  const daCarta = empresas.filter(({ id }) => id === empresaId || atendem.includes(id))
  return enderecosDe([...daCarta, ...empresasAtivas(empresas)].map(({ emailContato }) => emailContato))[0]
}

/** A conta do servidor é de todas as empresas: nenhuma a gasta às outras, nem escreve em nome de quem não é. */
async function pelaContaDoServidor(
  meios: Meios,
  porMandar: CartaPorMandar,
): Promise<{ resposta: Resposta; contada?: boolean }> {
  const { ambiente, aviso, carta, jaContada } = porMandar
  const contador = jaContada ? null : contadorDo(aviso)
  const quantas = carta.para.length
  const cabe = levaUmCodigo(aviso)
    ? await contarQuemRecebeCodigo(meios, ambiente, carta.para)
    : !contador || (await contarNoDia(meios, ambiente, contador, quantas))
  if (!cabe) return { resposta: { situacao: 'limite', erro: new Error(LIMITE_DO_DIA) } }
  const comResposta = { ...carta, responderPara: await aQuemSeResponde(meios, porMandar) }
  const resposta = lida(await meios.correio.tentar(comResposta, undefined, await lerNomeRegistrado(meios, ambiente)))
  const { situacao } = resposta
  // A que se recusou pelo endereço fica na conta: quem fornece o e-mail também a conta, e bloqueia quem as manda a esmo.
  const naoContou = ['sem-resposta', 'adiada', 'cheia'].includes(situacao) || falhouAConta(resposta)
  if (contador && naoContou) await devolverAoDia(meios, ambiente, contador, quantas)
  return { resposta, contada: jaContada || (!!contador && !naoContou) }
}

/** Passa à conta seguinte só quando a carta certamente não saiu. */
export async function mandarCarta(
  meios: Meios,
  porMandar: CartaPorMandar,
  contas: readonly ContaDoAviso[],
): Promise<CartaTentada> {
  const { ambiente, cfg, carta } = porMandar
  const [conta, ...outras] = contas as [ContaDoAviso, ...ContaDoAviso[]]
  const tentada: Omit<CartaTentada, 'conta'> = conta.id
    ? {
        resposta: await abrirConta(meios, ambiente, conta).then(
          async aberta => lida(await meios.correio.tentar(carta, aberta)),
          semResposta,
        ),
      }
    : await pelaContaDoServidor(meios, porMandar).catch(erro => ({ resposta: semResposta(erro) }))
  const { resposta } = tentada
  await anotarSaude(meios.banco, ambiente, cfg, conta, resposta)
  const { situacao } = resposta
  if (situacao === 'aceita' || situacao === 'incerta' || !outras.length) return { conta, ...tentada }
  const pelaReserva = await mandarCarta(meios, porMandar, outras)
  // Uma reserva que já não manda nada, como a de senha vencida, não faz desistir do que a primeira só adiou, nem esperar pelo endereço
  // que ela recusou; e a que hoje já não leva mais não segura as cartas que a primeira ainda manda. Já o endereço errado que a reserva
  // recusou não espera por nenhuma.
  const daReserva = pelaReserva.resposta.situacao
  const aReservaNaoManda = falhouAConta(pelaReserva.resposta) || daReserva === 'limite' || daReserva === 'cheia'
  const valeAPrimeira =
    (situacao === 'adiada' && daReserva === 'recusada') || (aReservaNaoManda && !falhouAConta(resposta))
  return valeAPrimeira ? { ...pelaReserva, conta, resposta } : pelaReserva
}
