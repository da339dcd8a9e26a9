/*
 * Publishes a new value of the global legal base, for everyone or for chosen clients. The request
 * is checked against the key's definition and against the queue read in the transaction; the new
 * line is then appended, a publication record is created under the same id, and the definition is
 * stored. If the value came from a page reading, that proposal is marked too. The reply carries
 * warnings that don't block anything. The client check, the clash check and the stage fields are
 * exported, because advancing a publication needs the same rules.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { consultarBaseNaData, resultadoUtilizavel } from '@/data/base/consulta'
import { chaveDoDegrau, linhaAnulada } from '@/data/base/degraus'
import { definicoesDasChaves } from '@/data/base/embutida/catalogo'
import { baseComPublicadas, linhasGlobaisDaBase } from '@/data/base/fonte'
import { type DefinicaoDaChave, type EstagioDeLiberacao, NOMES_DAS_DIMENSOES } from '@/data/base/linhas'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { errosDoPedido, type PedidoDePublicacao } from '../pedidoDePublicacao'
import { saltoDaTabela } from '../tabelaDigitada'
import { DEFINICOES, PUBLICACOES, type PublicacaoNaBase, type ValorGlobal } from '../tipos'
import { linhaSubstituida, valorACopiar } from '../valorACopiar'
import { gravarFila, lerFila } from './filaNoBanco'
import { marcarProposta } from './leituras'

/**
 * `valor` passes here in any shape, since its form depends on the key; `errosDoPedido` later
 * receives it along with the definition and the current value. A missing `noLugarDe` becomes null.
 */
const pedido = z.object({
  chave: z.string().trim(),
  dimensoes: z.partialRecord(z.enum(NOMES_DAS_DIMENSOES), z.union([z.string().max(60), z.number()])),
  valor: z.unknown(),
  vigencia: z.object({ inicio: z.string(), fim: z.string().nullable() }),
  fontes: z.array(z.object({ url: z.string().max(1_000), consultadoEm: z.string().max(10) })).max(2),
  base_legal: z.array(z.object({ norma: z.string().max(200), dispositivo: z.string().max(200) })).max(5),
  efeitoImediato: z.boolean(),
  degrau: z.enum(['ficticio', 'piloto', 'todos']),
  ambientesDoDegrau: z.array(z.string().max(100)).max(100),
  confirmacao: z.string().max(100),
  extracaoId: z.string().max(100).nullable(),
  indice: z.number().int().nonnegative().nullable(),
  noLugarDe: z.string().max(300).nullable().default(null),
})

/** A chave que só o banco conhece também se publica: veio com uma carga mais nova que o aplicativo. */
async function definicaoDe(banco: Banco, chave: string): Promise<DefinicaoDaChave | undefined> {
  // `hasOwn` keeps inherited names such as "constructor" from passing as keys. The built-in
  // definition wins over a stored one.
  if (Object.hasOwn(definicoesDasChaves, chave)) return definicoesDasChaves[chave]
  return (await banco.buscar<DefinicaoDaChave>(DEFINICOES)).find(({ id }) => id === chave)
}

export async function conferirClientes(banco: Banco, ambientes: readonly string[]): Promise<void> {
  // The pattern is tested before the read, so an id with a slash never becomes part of a path. The
  // first bad id stops the loop, and an empty list passes.
  for (const id of ambientes)
    recusarSe((!/^[\w-]+$/.test(id) || !(await banco.ler(`orgs/${id}`))) && `O cliente "${id}" não existe.`)
}

/** Duas versões do mesmo dia em teste no mesmo cliente: nenhuma conta saberia qual usar. */
export function recusarDuasEmTeste(fila: readonly ValorGlobal[], inicio: Dia, ambientes: readonly string[]): void {
  const outras = fila.filter(
    ({ desfeita, vigencia, degrauChaves }) => !desfeita && vigencia.inicio === inicio && degrauChaves?.length,
  )
  const repetido = ambientes.find(cliente =>
    outras.some(({ id, degrauChaves }) => degrauChaves!.includes(chaveDoDegrau(cliente, id))),
  )
  recusarSe(
    repetido &&
      `Em "${repetido}" já está em teste outro valor desta informação com o mesmo início: desfaça aquela publicação antes.`,
  )
}

/** "todos" vem sem clientes. */
export const camposDoDegrau = (id: string, degrau: EstagioDeLiberacao, ambientes: readonly string[]) => ({
  liberadaPara: degrau,
  degrauChaves: ambientes.map(cliente => chaveDoDegrau(cliente, id)),
  liberadaEm: agoraEmISO(),
})

const baseDaFila = (fila: readonly ValorGlobal[]) => baseComPublicadas(linhasGlobaisDaBase(fila, ''))

function avisosDe(pedido: PedidoDePublicacao, fila: readonly ValorGlobal[]): string[] {
  const { chave, dimensoes, valor, vigencia, efeitoImediato } = pedido
  const { fim } = vigencia
  const salto = saltoDaTabela(valor)
  // The queue passed in already holds the new line, so this asks what is left on the day after it
  // ends: for an end of 2025-12-31 it looks up 2026-01-01.
  const acaba = fim && !resultadoUtilizavel(consultarBaseNaData(chave, somarDias(fim, 1), baseDaFila(fila), dimensoes))
  return [
    ...(salto ? [salto] : []),
    ...(acaba ? [`Depois de ${diaBr(fim)} esta informação fica sem valor até a próxima publicação.`] : []),
    ...(efeitoImediato && vigencia.inicio < hoje() ? ['Os meses fechados e as notas emitidas não mudam.'] : []),
  ]
}

export default funcao({
  entrada: z.object({ pedido }),
  quem: cuidaDaPlataforma,
  async executar({ pedido: pedidoCru }, { banco, ator }) {
    const pedido = pedidoCru as PedidoDePublicacao
    const { chave, dimensoes, valor, degrau } = pedido
    const definicao = await definicaoDe(banco, chave)
    if (!definicao) throw recusa('Escolha a informação.')
    const ambientes = degrau === 'todos' ? [] : [...new Set(pedido.ambientesDoDegrau)]
    await conferirClientes(banco, ambientes)

    // The same id serves the queue line, its `linhaId` and the publication record; advancing or
    // undoing depends on that match.
    const id = novoId()
    const vigencia = pedido.vigencia as { inicio: Dia; fim: Dia | null }
    const { rotulo, unidade } = definicao
    return banco.emNomeDe(ator).transacao(async t => {
      const fila = await lerFila(t, chave, dimensoes)
      // The value in force on the start date serves three times below: to validate the request, to
      // detect a publication made meanwhile, and to supply the `complemento`.
      const atual = valorACopiar(baseDaFila(fila), chave, dimensoes, vigencia.inicio, hoje())
      recusarSe(primeiroErro(errosDoPedido(pedido, definicao, atual?.valor, hoje())))
      // Annulled lines don't count, so they don't stop the same value from being published again.
      const iguais = fila.filter(outra => !linhaAnulada(outra) && outra.vigencia.inicio === vigencia.inicio)
      // Quem apertou duas vezes, ou não ouviu a resposta, publicaria a mesma linha de novo.
      recusarSe(
        iguais.some(
          outra =>
            (outra.liberadaPara ?? 'todos') === degrau &&
            (outra.fimPublicado ?? null) === vigencia.fim &&
            ambientes.every(cliente => outra.degrauChaves?.includes(chaveDoDegrau(cliente, outra.id))) &&
            JSON.stringify(outra.valor) === JSON.stringify(valor),
        ) && 'Este valor já está publicado com este início. Confira a lista de publicações.',
      )
      recusarDuasEmTeste(fila, vigencia.inicio, ambientes)
      // Quem o recebe perderia o de todos também depois do fim.
      const { fim } = vigencia
      // A pilot value ending 2025-06-30 is refused if a line for everyone with the same start has
      // no end or ends later; if that line ends 2025-03-31, it passes.
      recusarSe(
        degrau !== 'todos' &&
          fim &&
          iguais.some(
            outra => (outra.liberadaPara ?? 'todos') === 'todos' && (!outra.fimPublicado || outra.fimPublicado > fim),
          ) &&
          'Já vale para todos um valor com este início. Para alguns clientes, só o substitui um valor sem fim.',
      )
      // `noLugarDe` is the line the requester expected to replace. If the queue now gives another
      // answer, publishing would cover a value that person hasn't seen.
      recusarSe(
        degrau === 'todos' &&
          linhaSubstituida(atual, vigencia.inicio) !== pedido.noLugarDe &&
          'Outra pessoa publicou esta informação, com o mesmo início, enquanto você preenchia. Confira o valor e publique de novo.',
      )
      const linha: ValorGlobal = {
        id,
        linhaId: id,
        chave,
        dimensoes,
        escopo: { tipo: 'global', id: null },
        valor,
        // O complemento é da norma, e não do ano: sem ele, a conta que o lê pararia.
        ...(atual?.complemento && { complemento: atual.complemento }),
        unidade,
        vigencia: { ...vigencia, inicio_conferido: true, vale_sem_confirmacao_desde: null },
        fimPublicado: vigencia.fim,
        situacao: 'confirmado',
        entraNoCalculo: true,
        base_legal: pedido.base_legal,
        fontes: pedido.fontes,
        ...camposDoDegrau(id, degrau, ambientes),
      }
      const nova = gravarFila(t, fila, [...fila, linha])
      // `norma` flattens the legal bases into one text: "Lei A" with "art. 2", then "Decreto B"
      // without a provision, becomes "Lei A, art. 2; Decreto B". Only the first source's address
      // is kept here, while the queue line keeps them all.
      t.criar(`${PUBLICACOES}/${id}`, {
        tipo: 'publicacao',
        em: agoraEmISO(),
        porUid: ator.uid,
        chave,
        rotulo,
        dimensoes,
        valorNovo: valor,
        unidade,
        vigencia,
        norma: pedido.base_legal
          .map(({ norma, dispositivo }) => [norma, dispositivo].filter(Boolean).join(', '))
          .join('; '),
        url: pedido.fontes[0]?.url ?? null,
        degrau,
        ambientesDoDegrau: ambientes,
        efeitoImediato: pedido.efeitoImediato,
        atualizacoes: { situacao: 'na_fila', geradas: 0, ambientes: 0, faltam: [] },
      } satisfies Omit<PublicacaoNaBase, 'id'>)
      // Written on each publication, so a key known only from the built-in catalogue also gets its
      // definition in the database.
      t.gravar(`${DEFINICOES}/${chave}`, { ...definicao, chave })
      if (pedido.extracaoId) await marcarProposta(t, pedido.extracaoId, pedido.indice, id)
      return { avisos: avisosDe(pedido, nova) }
    })
  },
})
