/*
 * Gives the count actions their common ground: one transaction, one mesa, the open count and a way
 * to change it. naContagem checks the permission and the state before it runs the given body, and
 * the body writes to the count through mudar. linhasComDiferencas compares what was counted with
 * balances and movements, correcting for later counts and reversals.
 */
import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { Transacao } from '@nuvem/servidor/banco'
import type { Contexto } from '@nuvem/servidor/funcoes/funcao'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { rotulosDasAcoesDeEstoque } from '@/sessao/permissoes/acoes'
import { type Ator, atorPode, temPapel } from '@/sessao/permissoes/ator'
import { estaContada } from '../contar/contagens'
import { ajusteDaContagem, jaSeContou } from '../saldos/acertosDasContagens'
import { avisoDaContagemEmAprovacao, comAsDiferencas, type QuemConta } from '../saldos/contagem'
import { emMilesimos } from '../saldos/quantidades'
import { chaveDaLinha } from '../saldos/saldo'
import type { ContagemDoAlmoxarifado, LinhaDaContagem } from '../tiposDoMaterial'
import { exigirPermissao } from './acao'
import { contagensDesde, historiaDasContagens } from './historiaDasContagens'
import { MesaDoEstoque } from './mesaDoEstoque'

export const ROTULO_DE_AJUSTAR = rotulosDasAcoesDeEstoque.almoxAjustar

export interface ContagemNaMesa {
  mesa: MesaDoEstoque
  contagem: ContagemDoAlmoxarifado
  quem: QuemConta
  /** Tem a permissão de ajustar o estoque. */
  ajusta: boolean
  mudar: (patch: Partial<ContagemDoAlmoxarifado>) => void
}

const quemConta = (ator: Ator): QuemConta => ({ uid: ator.uid, admin: temPapel(ator, 'Admin') })

/** Lê uma contagem aberta, por quem cuida do estoque, e roda o trabalho numa transação. */
export const naContagem = <R>(
  contexto: Contexto,
  contagemId: string,
  corpo: (naMesa: ContagemNaMesa) => Promise<R>,
): Promise<R> => {
  const { ator, banco } = contexto
  exigirPermissao(ator, 'almoxEntregar')
  // The count is read inside the transaction, so the body works on the state that was just
  // checked.
  return banco.transacao(async (t: Transacao) => {
    const mesa = new MesaDoEstoque(t, contexto)
    const caminho = `${mesa.raiz}/almox_contagens/${contagemId}` as const
    const contagem = await t.ler(caminho)
    if (!contagem) throw new ErroDaNuvem('not-found', 'Esta contagem não existe mais.')
    if (contagem.estado !== 'aberta') throw recusa(`A contagem ${contagem.numero} já está encerrada.`)
    return corpo({
      mesa,
      contagem,
      quem: quemConta(ator),
      ajusta: atorPode(ator, 'almoxAjustar'),
      // A patch that only carries lines leaves no trail entry. The check uses 'in' because
      // clearing the approval sets it to null, which must still be recorded. contagem itself is
      // not updated, so a second call would again give the original as the before state.
      mudar(patch) {
        t.atualizar(caminho, patch)
        // Os números digitados um a um já dizem quem os digitou.
        if (patch.estado || 'aguardandoAprovacao' in patch)
          anotarNaTrilha(t, ator, {
            acao: 'alteracao',
            colecao: 'almox_contagens',
            docId: contagemId,
            antes: contagem,
            depois: { ...contagem, ...patch },
          })
      },
    })
  })
}

export function exigirQueReceba({ contagem }: Pick<ContagemNaMesa, 'contagem'>): void {
  if (contagem.aguardandoAprovacao) throw recusa(avisoDaContagemEmAprovacao(contagem, ROTULO_DE_AJUSTAR))
}

/**
 * Os movimentos leem-se todos, também os de clientes que quem decide não atende: o saldo é um só. E quando outra contagem,
 * já concluída, viu a mesma prateleira depois, vale o que ela achou: o número mais velho traria de volta o que sumiu entretanto.
 */
export async function linhasComDiferencas({ mesa, contagem }: ContagemNaMesa): Promise<LinhaDaContagem[]> {
  const { localId } = contagem
  const contadas = contagem.linhas.filter(estaContada)
  // The earliest counting instant decides how far back to read. Instants are text that sorts by
  // time, so of 10:00 and 09:30 on one day, 09:30 is taken. Without any instant, the opening of
  // the count serves.
  const primeiro = contadas.flatMap(({ contadoEm }) => contadoEm ?? []).sort()[0] ?? contagem.quando
  // This must come before mesa.saldos is used below, since it brings in the counted items.
  await mesa.trazer(contadas.map(({ itemId }) => itemId))
  const [movimentos, outras] = await Promise.all([
    mesa.t.buscar(`${mesa.raiz}/almox_movimentos`, {
      filtros: [
        ['localId', '==', localId],
        ['quando', '>', primeiro],
      ],
    }),
    contagensDesde(mesa, primeiro, contadas),
  ])
  const linhas = comAsDiferencas(contagem, mesa.saldos, movimentos)
  const estornos = movimentos.filter(({ estorno }) => estorno)
  return Promise.all(
    linhas.map(async linha => {
      const { contado, contadoEm } = linha
      // A line without a number or without its instant has nothing to correct and passes as it is;
      // a counted zero goes on.
      if (typeof contado !== 'number' || !contadoEm) return linha
      // Keeps esperado and delta consistent: with 12 counted and an adjustment of -3, esperado
      // becomes 15.
      const ajustada = (quanto: number) => ({ ...linha, esperado: emMilesimos(contado - quanto), delta: quanto })
      // A later count prevails, so delta becomes 0 and the conclusion posts no adjustment for this
      // line.
      if (jaSeContou(outras, linha, localId, contadoEm)) return ajustada(0)
      // Only a reversal of the same line, made after it was counted, calls for rebuilding the
      // adjustment from history. Other lines keep the first result and avoid that extra read.
      const estornou = estornos.some(um => um.quando > contadoEm && chaveDaLinha(um) === chaveDaLinha(linha))
      return estornou
        ? ajustada(ajusteDaContagem(await historiaDasContagens(mesa, contadoEm, [linha]), contagem, linha))
        : linha
    }),
  )
}
