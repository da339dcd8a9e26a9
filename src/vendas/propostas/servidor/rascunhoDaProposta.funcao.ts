/*
 * Asks a language model for a draft of the proposal's opening and texts, from the seller's notes
 * and a limited context. The requested blocks are first matched against the known list, then sent
 * with their current text, and the reply is read against the same list. A model that cannot
 * answer, or answers something unusable, comes back as `ok: false` with a reason instead of an
 * exception.
 */
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { perguntarAoModelo } from '@/data/servidor/conectores/modeloDeLinguagem'
import { temPapel } from '@/sessao/permissoes/ator'
import { DINHEIRO } from '@/sessao/permissoes/conjuntos'
import { BLOCOS_DA_IA, INSTRUCOES_DO_RASCUNHO, lerRascunhoDaIa, type RascunhoDaIa } from '../rascunhoDaIa'
import { limparValorDoBloco } from '../textosDaProposta'

const MAXIMO_DA_RESPOSTA = 4_000

const texto = (maximo: number) => z.string().max(maximo)
const modelo = z.object({ id: texto(128), nome: texto(200), descricao: texto(300).optional() })

/**
 * Callers must test `ok` first: the draft exists only on the true side, the reason only on the
 * other.
 */
type Resposta = ({ ok: true } & RascunhoDaIa) | { ok: false; motivo: string }

export default funcao({
  entrada: z.object({
    notas: texto(8_000),
    // Só o que o cliente já sabe: pagamento, custo e margem não saem daqui.
    contexto: z.strictObject({
      cliente: texto(200),
      local: texto(200),
      postos: z.array(texto(200)).max(60),
      equipamentos: z.array(texto(200)).max(60),
      abertura: texto(2_000),
    }),
    // `hoje` é o texto da empresa, ou o da própria proposta; sem ele, vale o da casa.
    blocos: z.array(z.object({ id: texto(60), hoje: z.unknown().optional() })).max(60),
    modelosTexto: z.array(modelo).max(100),
    modelosApresentacao: z.array(modelo).max(100),
  }),
  quem: ator => temPapel(ator, ...DINHEIRO),
  porPessoa: 30,
  async executar(pedido, contexto): Promise<Resposta> {
    const deHoje = mapaPorId(pedido.blocos)
    // Filtering the known list, and not the request, drops unknown ids and fixes the order of the
    // blocks.
    const blocos = BLOCOS_DA_IA.filter(({ id }) => deHoje.has(id))
    const dados = {
      ...pedido,
      blocos: blocos.map(bloco => {
        const { id, nome, forma, padrao } = bloco
        // The current text passes through the block's own cleaning; when that gives null or
        // undefined, the house text takes its place.
        return { id, nome, forma, hoje: limparValorDoBloco(bloco, deHoje.get(id)!.hoje) ?? padrao }
      }),
    }
    const resposta = await perguntarAoModelo(contexto, {
      instrucoes: INSTRUCOES_DO_RASCUNHO,
      dados: `<pedido>${JSON.stringify(dados).replaceAll('<', '\\u003c')}</pedido>`,
      maximo: MAXIMO_DA_RESPOSTA,
    })
    if (!resposta.ok) return { ok: false, motivo: resposta.frase }
    // The reader receives only the ids that passed the filter, not the ones the page asked for.
    const rascunho = lerRascunhoDaIa(resposta.texto, { ...pedido, blocos: blocos.map(({ id }) => id) })
    return rascunho ? { ok: true, ...rascunho } : { ok: false, motivo: 'A IA respondeu algo que não deu para usar.' }
  },
})
