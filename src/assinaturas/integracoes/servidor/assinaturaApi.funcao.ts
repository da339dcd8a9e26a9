import { novoId } from '@nuvem/comum/caminhos'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { lerJsonDeFora } from '@nuvem/comum/json'
import { type ContextoPublico, enderecoWeb, type ProvaDoPedido } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { soDigitos } from '@/data/texto/basico'
import { aplicarPadroesAoSignatario, prazoDoDocumento } from '../../ajustes/config'
import {
  MAXIMO_DO_NOME,
  maximoDeArquivosPorEnvio,
  maximoDeSignatarios,
  tamanhoMaximoPorArquivo,
} from '../../envelope/constantes'
import { contaComoSignatario } from '../../envelope/situacao'
import { capacidadesDoAmbiente } from '../../servidor/capacidades'
import { lerConfig } from '../../servidor/config'
import { criarDocumento } from '../../servidor/criarDocumento'
import { umIdLocal } from '../../servidor/pedido'
import { entregarEResponder } from '../../servidor/resultadoDoEnvio'
import type { CanalDoCodigo, ResultadoDoEnvio, SignatarioDoPedido } from '../../tipos'
import { quemChama } from './chaves'

const texto = (maximo: number) => z.string().trim().max(maximo)

const umaPessoa = z
  .object({
    nome: texto(MAXIMO_DO_NOME).min(1),
    email: texto(200).optional(),
    celular: texto(30).optional(),
    cpf: texto(20).optional(),
    papel: z.enum(['assinar', 'aprovar', 'observador']).default('assinar'),
    /** Como o link chega; "link", quem chama o entrega. */
    enviarPor: z.enum(['email', 'whatsapp', 'link']).optional(),
  })
  .strict()

const umPedidoDeFora = z
  .object({
    titulo: texto(1_000).min(1),
    mensagem: texto(5_000).optional(),
    pasta: texto(1_000).default(''),
    modo: z.enum(['assinatura', 'ciencia']).default('assinatura'),
    /** Um depois do outro, na ordem da lista. */
    ordem: z.enum(['paralela', 'sequencial']).optional(),
    prazoDias: z.int().optional(),
    documentos: z
      .array(z.object({ nome: texto(200).min(1), conteudo: z.base64() }).strict())
      .min(1)
      .max(maximoDeArquivosPorEnvio),
    pessoas: z.array(umaPessoa).min(1).max(maximoDeSignatarios),
  })
  .strict()

type PedidoDeFora = z.output<typeof umPedidoDeFora>

/** O maior arquivo, em Base64, e o resto do pedido. */
const CORPO_MAXIMO = Math.ceil((tamanhoMaximoPorArquivo * 4) / 3) + 65_536

function lerPedido(corpo: string): PedidoDeFora {
  const { data, error } = umPedidoDeFora.safeParse(lerJsonDeFora(corpo))
  if (!error) return data
  const problemas = error.issues.map(({ path, message }) => `${path.join('.') || 'pedido'}: ${message}`)
  throw new ErroDaNuvem('invalid-argument', `O pedido está malformado. ${problemas.join('; ')}`)
}

function umSignatario(
  { nome, email, celular, cpf, papel, enviarPor }: PedidoDeFora['pessoas'][number],
  i: number,
  abertos: ReadonlySet<CanalDoCodigo>,
): SignatarioDoPedido {
  const canais = [email && ('email' as const), celular && ('whatsapp' as const)].filter(canal => !!canal)
  const disponiveis = canais.filter(canal => abertos.has(canal))
  return {
    id: `p${i + 1}`,
    nome,
    email: email ?? null,
    celular: celular ?? null,
    cpf: soDigitos(cpf) || null,
    papel,
    ordem: i + 1,
    // Sem nenhum, a criação diz o que falta.
    canais: disponiveis.length ? disponiveis : canais,
    fatores: [],
    canalDoLink: enviarPor ?? (email ? 'email' : celular ? 'whatsapp' : 'link'),
    funcionarioId: null,
    rubricarTodas: false,
  }
}

type QuemPede = Awaited<ReturnType<typeof quemChama>>

async function criar(
  contexto: ContextoPublico,
  { ambiente, chave }: QuemPede,
  repeticao: string,
  pedido: PedidoDeFora,
): Promise<ResultadoDoEnvio> {
  const { banco, arquivos, trabalhos } = contexto
  const uid = `api-${chave.id}`
  const pasta = `orgs/${ambiente}/assinaturas/rascunhos/${uid}`
  const documentos = pedido.documentos.map(({ nome, conteudo }) => {
    const id = novoId()
    return { id, nome, bytes: Buffer.from(conteudo, 'base64'), rascunhoCaminho: `${pasta}/${id}.pdf` }
  })
  const [config, { canais }] = await Promise.all([
    lerConfig(banco, ambiente),
    capacidadesDoAmbiente(contexto, ambiente),
  ])
  const abertos = new Set(canais.flatMap(({ canal, disponivel }) => (disponivel ? canal : [])))
  const signatarios = pedido.pessoas.map((pessoa, i) =>
    aplicarPadroesAoSignatario(umSignatario(pessoa, i, abertos), config),
  )
  const { titulo, modo, ordem = config.ordemPadrao, mensagem = config.mensagemPadrao } = pedido
  const { prazoDias = prazoDoDocumento(config, { modo }) } = pedido
  const { lembretePadrao, lembreteACadaDiasPadrao } = config
  try {
    for (const { rascunhoCaminho: caminho, bytes } of documentos)
      await arquivos.guardar({ caminho, bytes, tipo: 'application/pdf' })
    const campos = await trabalhos.fazer<typeof import('./acharLugares.trabalho')>(
      'acharLugares',
      {
        documentos: documentos.map(({ id, bytes }) => ({ id, bytes: new Uint8Array(bytes) })),
        pessoas: signatarios.filter(contaComoSignatario).map(({ id, nome }) => ({ id, nome })),
      },
      { ambiente },
    )
    const id = await criarDocumento(
      contexto,
      { ambiente, uid, nome: chave.nome },
      {
        titulo,
        modo,
        ordem,
        mensagem,
        prazoDias,
        pasta: pedido.pasta,
        ...(lembretePadrao.vezesPorDia
          ? { lembrete: lembretePadrao, lembreteACadaDias: 0 }
          : { lembreteACadaDias: lembreteACadaDiasPadrao }),
        documentos: documentos.map(({ nome, rascunhoCaminho }) => ({ nome, rascunhoCaminho })),
        signatarios,
        campos,
        origem: { tipo: 'api', chave: chave.id },
      },
      repeticao,
    )
    return await entregarEResponder(contexto, ambiente, id)
  } finally {
    // Recusado, ou repetido, o pedido não deixa nada para trás.
    for (const { rascunhoCaminho } of documentos) await arquivos.apagar(rascunhoCaminho).catch(() => {})
  }
}

const quemPede = ({ headers }: ProvaDoPedido, contexto: ContextoPublico) =>
  quemChama(contexto, headers.get('authorization')?.replace(/^Bearer /i, '') ?? '')

/** Por aqui o sistema de outra empresa cria documentos, com a chave que um administrador lhe deu. */
export default enderecoWeb({
  metodos: ['POST'],
  corpoMaximo: CORPO_MAXIMO,
  quemManda: quemPede,
  async executar(pedido, contexto) {
    const quem = await quemPede(pedido, contexto)
    const repeticao = umIdLocal.safeParse(pedido.headers.get('idempotency-key') ?? novoId())
    if (!repeticao.success)
      throw new ErroDaNuvem('invalid-argument', 'A "Idempotency-Key" tem até 64 letras, números, "-" ou "_".')
    const criado = await criar(contexto, quem, repeticao.data, lerPedido(await pedido.text()))
    const { envelopeId: id, codigoVerificacao, links } = criado
    return Response.json(
      {
        id,
        codigoVerificacao,
        links: links.map(({ nome, link, enviadoPor, erroNoEnvio: erro }) => ({
          nome,
          link,
          enviadoPor,
          ...(erro && { erro }),
        })),
      },
      { status: 201 },
    )
  },
})
