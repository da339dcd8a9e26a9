import { bancoDeDados, horaDoServidor, unirNaLista } from '@nuvem/cliente/banco'
import type { ReferenciaDoDocumento } from '@nuvem/cliente/referencias'
import type { Transacao } from '@nuvem/cliente/transacao'
import { semIndefinidos } from '@/data/gravacao/dados'
import { updateItem } from '@/data/gravacao/itens'
import { lerVersaoAnterior } from '@/data/gravacao/leituraAnterior'
import { juntarOuRecusar } from '@/data/gravacao/mudancasDaEdicao'
import { docDoAmbiente, novoDocumento } from '@/data/leituras/referencias'
import { transacaoMedida } from '@/data/leituras/transacao'
import { gravarDaRua } from '@/data/offline/gravarDaRua'
import { temServidor } from '@/data/offline/useTemServidor'
import { contarNaGravacao } from '@/data/trilha/registrar'
import { lerOrdem } from './leituraDaOrdem'
import {
  anoDaOrdem,
  type ContadorDeOrdens,
  esperaComOPrazoNovo,
  type FatoDaOrdem,
  NUMEROS_DAS_ORDENS,
  numeroDaOrdem,
  type OrdemNova,
  type OrdemServico,
  type PassagemDaOrdem,
  passarOrdem,
  proximaRecorrencia,
} from './ordemDeServico'
import { semQuemSaiu } from './semQuemSaiu'

const ORDENS = 'ordens_servico'

export interface AutorDaOrdem {
  uid: string
  nome: string
}

/** Lê o contador do ano e deixa por gravar, no fim da transação, o número seguinte e a ordem que o leva. */
async function prepararAbertura(
  t: Transacao,
  ref: ReferenciaDoDocumento,
  ordem: OrdemNova,
  { uid, nome }: AutorDaOrdem,
  texto: string,
) {
  const ano = anoDaOrdem(ordem)
  if (!ano) throw new Error('A data da abertura está ilegível.')
  const contador = docDoAmbiente(NUMEROS_DAS_ORDENS, ano)
  const n = ((await t.get(contador)).data<ContadorDeOrdens>()?.n ?? 0) + 1
  const numero = numeroDaOrdem(ano, n)
  const aberta: FatoDaOrdem = { em: ordem.abertaEm, porUid: uid, por: nome, acao: 'Ordem aberta', texto }
  return {
    id: ref.id,
    numero,
    gravar() {
      const agora = horaDoServidor()
      t.set(contador, { n }, { merge: true })
      t.set(ref, semIndefinidos({ ...ordem, numero, historico: [aberta], criadoEm: agora, atualizadoEm: agora }))
      const { titulo, clienteNome } = ordem
      contarNaGravacao(t, {
        acao: 'criacao',
        colecao: ORDENS,
        docId: ref.id,
        antes: null,
        depois: { numero, titulo, clienteNome },
      })
    },
  }
}

export const idDeOrdemNova = (): string => novoDocumento(ORDENS).id

/** Com o mesmo `id` não abre duas: a resposta da primeira vez pode ter-se perdido no caminho. */
export async function abrirOrdemNumerada(
  ordem: OrdemNova,
  autor: AutorDaOrdem,
  texto = '',
  id = idDeOrdemNova(),
): Promise<{ id: string; numero: string }> {
  const numero = await transacaoMedida(bancoDeDados, async t => {
    const ref = docDoAmbiente(ORDENS, id)
    const aberta = (await t.get(ref)).data<OrdemServico>()
    if (aberta) return aberta.numero
    const { numero, gravar } = await prepararAbertura(t, ref, ordem, autor, texto)
    gravar()
    return numero
  })
  return { id, numero }
}

async function lerNaTransacao(t: Transacao, id: string): Promise<OrdemServico> {
  const lida = await t.get(docDoAmbiente(ORDENS, id))
  if (!lida.exists()) throw new Error('Esta ordem não existe mais.')
  return lerOrdem({ ...lida.data(), id })
}

interface Alteracao {
  patch: Partial<OrdemServico>
  fato?: FatoDaOrdem
}

/**
 * O que se faz na rua, também sem sinal: fica no aparelho e segue depois, e o fato entra no fim da história como ela
 * estiver. Lança quando o servidor recusa.
 */
export async function alterarDaRua({ id, numero }: OrdemServico, campos: object, fato: FatoDaOrdem): Promise<void> {
  const gravacao = updateItem(ORDENS, id, { ...campos, historico: unirNaLista(fato) })
  await gravarDaRua(gravacao, `Ordem ${numero} — ${fato.acao}`)
}

function alterar(t: Transacao, antes: OrdemServico, { patch, fato }: Alteracao): void {
  t.update(docDoAmbiente(ORDENS, antes.id), {
    ...semIndefinidos(patch),
    ...(fato && { historico: [...(antes.historico ?? []), fato] }),
    atualizadoEm: horaDoServidor(),
  })
  contarNaGravacao(t, { acao: 'alteracao', colecao: ORDENS, docId: antes.id, antes, depois: patch })
}

/** A mudança sai da ordem como ela está no servidor. */
export const alterarOrdem = (id: string, mudar: (atual: OrdemServico) => Alteracao): Promise<void> =>
  transacaoMedida(bancoDeDados, async t => {
    const antes = await lerNaTransacao(t, id)
    alterar(t, antes, mudar(antes))
  })

export type MovimentoDaOrdem = Omit<PassagemDaOrdem, 'porUid' | 'por'>

const SO_COM_SINAL =
  'Sem conexão com o servidor agora. Esta ordem se repete, e a próxima só se abre com conexão: conclua de novo quando o sinal voltar. O que você digitou não se perdeu.'

function passarOuRecusar(ordem: OrdemServico, movimento: MovimentoDaOrdem, autor: AutorDaOrdem) {
  const passada = passarOrdem(ordem, { ...movimento, porUid: autor.uid, por: autor.nome })
  if (passada.recusa !== null) throw new Error(passada.recusa)
  const { patch, fato } = passada
  const repete = movimento.para === 'concluida' && !ordem.proximaOsId
  return { patch, fato, seguinte: repete ? proximaRecorrencia({ ...ordem, ...patch }, movimento.em) : null }
}

/** A hora que vale é a da rua, e não a de quando o sinal voltou. */
async function moverSemSinal(id: string, movimento: MovimentoDaOrdem, autor: AutorDaOrdem): Promise<void> {
  const guardada = await lerVersaoAnterior(ORDENS, id)
  if (!guardada) throw new Error('Esta ordem não existe mais.')
  const ordem = lerOrdem({ ...guardada, id })
  const { patch, fato, seguinte } = passarOuRecusar(ordem, movimento, autor)
  if (seguinte) throw new Error(SO_COM_SINAL)
  await alterarDaRua(ordem, patch, fato)
}

/**
 * Passa a ordem a outra etapa. A que se repete, ao concluir-se, abre a próxima na mesma gravação, e uma vez só: reaberta
 * e concluída de novo, já tem a sua.
 */
export async function moverOrdem(
  id: string,
  movimento: MovimentoDaOrdem,
  autor: AutorDaOrdem,
): Promise<{ proxima: string | null }> {
  if (!temServidor()) {
    await moverSemSinal(id, movimento, autor)
    return { proxima: null }
  }
  const proxima = await transacaoMedida(bancoDeDados, async t => {
    const antes = await lerNaTransacao(t, id)
    const { patch, fato, seguinte: igual } = passarOuRecusar(antes, movimento, autor)
    const seguinte = igual && (await semQuemSaiu(t, igual))
    const abertura =
      seguinte && (await prepararAbertura(t, novoDocumento(ORDENS), seguinte, autor, `Recorrente de ${antes.numero}`))
    if (abertura) patch.proximaOsId = abertura.id
    alterar(t, antes, { patch, fato })
    abertura?.gravar()
    return abertura?.numero ?? null
  })
  return { proxima }
}

/** O que o formulário muda numa ordem que existe: o que um colega mudou enquanto isso fica. */
export const editarOrdem = (
  id: string,
  aoAbrir: Partial<OrdemServico>,
  agora: Partial<OrdemServico>,
  fato: FatoDaOrdem,
): Promise<void> =>
  alterarOrdem(id, atual => {
    const guardado = Object.fromEntries(
      Object.keys(agora).map(campo => [campo, atual[campo as keyof OrdemServico]]),
    ) as Partial<OrdemServico>
    const patch = juntarOuRecusar(aoAbrir, agora, guardado)
    return { patch: { ...patch, ...esperaComOPrazoNovo(atual, patch.fimPrevisto, fato.em) }, fato }
  })
