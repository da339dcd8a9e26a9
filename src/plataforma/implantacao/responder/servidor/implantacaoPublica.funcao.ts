/*
 * Answers the public form's requests, five actions told apart by acao. Each request looks the link
 * up again from its token, so a revoked link or a closed implantation stops working even for a
 * page already open. Opening returns the page's data at once; the other actions first need a valid
 * name and e-mail, and saving or finishing must also pass the area checks before reaching the
 * database. Those checks rely on one another, so their order matters.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import { type ContextoPublico, funcaoPublica } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { cartaDoCodigo } from '@/comunicacao/avisar/servidor/cartaDoCodigo'
import { temComoEnviar } from '@/comunicacao/avisar/servidor/contasDoAmbiente'
import { enviarAviso } from '@/comunicacao/avisar/servidor/enviarAviso'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { podeReceberCodigo } from '../../links'
import { perguntaPorId } from '../../questionario'
import { areasDaImplantacao } from '../../tipos'
import { type AcoesDaPagina, MAIOR_NOTA, type Respondente } from '../contrato'
import { comoRespondente, errosDoRespondente } from '../respondente'
import { dadosDaPagina } from './dadosDaPagina'
import { concluirArea, guardarResposta } from './guardarResposta'
import { abrirLink, areaFechada, type LinkAberto, temSessao } from './link'

const DoLink = { token: z.string().max(100), sessao: z.string().max(100).optional() }
/**
 * The transform runs while the request is parsed, so the code below compares and stores the tidied
 * e-mail; whether it is acceptable is checked later, in executar.
 */
const Quem = z.object({ nome: z.string().max(120), email: z.string().max(200) }).transform(comoRespondente)
const Setor = z.enum(areasDaImplantacao.map(({ id }) => id))

const Pedido = z.discriminatedUnion('acao', [
  z.object({ acao: z.literal('abrir'), ...DoLink }),
  z.object({ acao: z.literal('pedirCodigo'), ...DoLink, quem: Quem }),
  z.object({ acao: z.literal('confirmarCodigo'), ...DoLink, quem: Quem, codigo: z.string().max(20) }),
  z.object({
    acao: z.literal('responder'),
    ...DoLink,
    setor: Setor,
    perguntaId: z.string().max(60),
    valor: z.unknown(),
    naoSei: z.boolean(),
    nota: z.string().max(MAIOR_NOTA),
    versao: z.int().min(0),
    envio: z.string().min(1).max(40),
    quem: Quem,
  }),
  z.object({ acao: z.literal('concluir'), ...DoLink, setor: Setor, quem: Quem }),
])

/** Uma resposta de 500 kB, com folga para o que se digita a mais do que se guarda. */
const CORPO_MAXIMO = 1_048_576

/**
 * Seven days expressed in minutes: 7 × 24 × 60 = 10,080.
 */
const MINUTOS_DA_SESSAO = 7 * 24 * 60

/** A mesma resposta a quem pode e a quem não pode. */
const CODIGO_PEDIDO = 'Se este e-mail está na lista desta área, o código chega em poucos minutos.'
const SEM_CORREIO =
  'O sistema ainda não tem como mandar e-mails, e esta área só abre com o código. Avise quem lhe enviou este link.'

async function mandarCodigo(contexto: ContextoPublico, { destino, implantacao }: LinkAberto, { email }: Respondente) {
  // The code is tied to this destination and this e-mail, the same pair that confirmarCodigo hands
  // to conferir; a code sent to Ana therefore fails under Bia's address.
  const codigo = await contexto.codigos.criar(destino, email, contexto.origem)
  await enviarAviso(contexto, {
    ambiente: destino.ambiente,
    aviso: 'plataforma.codigo-da-implantacao',
    motivo: `implantacao:${destino.alvo}`,
    para: email,
    carta: cartaDoCodigo(codigo, { empresa: implantacao.orgNome, paraQue: 'abrir o formulário de implantação' }),
  })
}

async function pedirCodigo(contexto: ContextoPublico, aberto: LinkAberto, quem: Respondente) {
  // Tested before the address is looked at, so this refusal does not depend on who is asking.
  if (!(await temComoEnviar(contexto, aberto.destino.ambiente))) throw recusa(SEM_CORREIO)
  // Sem esperar: pela demora se saberia quem recebe a carta.
  if (podeReceberCodigo(aberto.link, quem.email))
    void mandarCodigo(contexto, aberto, quem).catch(erro =>
      contexto.registro.error({ erro }, '[implantação] o código não saiu'),
    )
  return { mensagem: CODIGO_PEDIDO }
}

export default funcaoPublica({
  entrada: Pedido,
  corpoMaximo: CORPO_MAXIMO,
  quemManda: (token, contexto) => abrirLink(contexto, token),
  async executar(pedido, contexto): Promise<AcoesDaPagina[keyof AcoesDaPagina]['responde']> {
    const aberto = await abrirLink(contexto, pedido.token)
    const { banco, codigos, origem } = contexto
    const { destino, areas } = aberto
    const { sessao } = pedido
    // Opening carries no quem, so it has to return before the checks on it. Without a valid
    // session the data still goes out, with the protected areas closed.
    if (pedido.acao === 'abrir') return dadosDaPagina(banco, aberto, await temSessao(contexto, aberto, sessao))

    const { quem } = pedido
    const torto = primeiroErro(errosDoRespondente(quem))
    if (torto) throw new ErroDaNuvem('invalid-argument', torto)
    if (pedido.acao === 'pedirCodigo') return pedirCodigo(contexto, aberto, quem)
    if (pedido.acao === 'confirmarCodigo')
      return { sessao: await codigos.conferir(destino, quem.email, pedido.codigo, MINUTOS_DA_SESSAO, origem) }

    const { setor } = pedido
    // A link for a single area cannot write to another, whatever the question.
    if (!areas.includes(setor)) throw new ErroDaNuvem('invalid-argument', 'Esta área não é deste link.')
    // The session is weighed together with quem: Ana's session sent in Bia's name gets motivo
    // 'codigo'. It is an ordinary reply, not an exception.
    if (await areaFechada(contexto, aberto, setor, sessao, quem)) return { ok: false, motivo: 'codigo' }
    if (pedido.acao === 'concluir') return concluirArea(banco, destino.ambiente, setor)

    const pergunta = perguntaPorId(pedido.perguntaId)
    // Access was granted for the setor named in the request, so the question must belong to that
    // same one; otherwise a protected question could be sent under an open area's name. An unknown
    // id gives undefined and is refused here too.
    if (pergunta?.setor !== setor) throw new ErroDaNuvem('invalid-argument', 'Esta pergunta não é desta área.')
    return guardarResposta(banco, destino.ambiente, pergunta, pedido)
  },
})
