import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import type { Banco } from '@nuvem/servidor/banco'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { chaveDoDegrau } from '@/data/base/degraus'
import { definicoesDasChaves } from '@/data/base/embutida/catalogo'
import { baseComPublicadas, linhasGlobaisDaBase } from '@/data/base/fonte'
import type { DefinicaoDaChave, EstagioDeLiberacao } from '@/data/base/linhas'
import type { Dia } from '@/data/calendario/dias'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { errosDoPedido, type PedidoDePublicacao } from '../pedidoDePublicacao'
import { saltoDaTabela } from '../tabelaDigitada'
import { DEFINICOES, PUBLICACOES, type PublicacaoNaBase, VALORES_GLOBAIS, type ValorGlobal } from '../tipos'
import { valorDeHoje } from '../valorDeHoje'
import { gravarFila, lerFila } from './filaNoBanco'
import { marcarProposta } from './leituras'

const pedido = z.object({
  chave: z.string().trim(),
  dimensoes: z.record(z.string().max(40), z.union([z.string().max(60), z.number()])),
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
})

/** A chave que só o banco conhece também se publica: veio com uma carga mais nova que o aplicativo. */
async function definicaoDe(banco: Banco, chave: string): Promise<DefinicaoDaChave | undefined> {
  if (Object.hasOwn(definicoesDasChaves, chave)) return definicoesDasChaves[chave]
  return (await banco.buscar<DefinicaoDaChave>(DEFINICOES)).find(({ id }) => id === chave)
}

export async function conferirClientes(banco: Banco, ambientes: readonly string[]): Promise<void> {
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

export const camposDoDegrau = (id: string, degrau: EstagioDeLiberacao, ambientes: readonly string[]) =>
  degrau === 'todos'
    ? { liberadaPara: degrau, degrauChaves: [], paraTodosDesde: agoraEmISO() }
    : { liberadaPara: degrau, degrauChaves: ambientes.map(cliente => chaveDoDegrau(cliente, id)) }

function avisosDe({ valor, vigencia, efeitoImediato }: PedidoDePublicacao, fila: readonly ValorGlobal[]): string[] {
  const salto = saltoDaTabela(valor)
  const { fim } = vigencia
  const continua = fila.some(
    linha => !linha.desfeita && (linha.fimPublicado ?? linha.vigencia.fim ?? '9999') > (fim ?? ''),
  )
  return [
    ...(salto ? [salto] : []),
    ...(fim && !continua ? [`Depois de ${diaBr(fim)} esta informação fica sem valor até a próxima publicação.`] : []),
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
    const base = baseComPublicadas(linhasGlobaisDaBase(await banco.buscar(VALORES_GLOBAIS), ''))
    const atual = valorDeHoje(base, chave, dimensoes, hoje())
    recusarSe(primeiroErro(errosDoPedido(pedido, definicao, atual?.valor, hoje())))
    if (!definicao) throw recusa('Escolha a informação.')
    const ambientes = degrau === 'todos' ? [] : [...new Set(pedido.ambientesDoDegrau)]
    await conferirClientes(banco, ambientes)

    const id = novoId()
    const vigencia = pedido.vigencia as { inicio: Dia; fim: Dia | null }
    const { rotulo, unidade } = definicao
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
    return banco.emNomeDe(ator).transacao(async t => {
      const fila = await lerFila(t, chave, dimensoes)
      const iguais = fila.filter(({ desfeita, vigencia: outra }) => !desfeita && outra.inicio === vigencia.inicio)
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
      gravarFila(t, fila, [...fila, linha])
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
      t.gravar(`${DEFINICOES}/${chave}`, { ...definicao, chave })
      if (pedido.extracaoId) await marcarProposta(t, pedido.extracaoId, pedido.indice, id)
      return { avisos: avisosDe(pedido, fila) }
    })
  },
})
