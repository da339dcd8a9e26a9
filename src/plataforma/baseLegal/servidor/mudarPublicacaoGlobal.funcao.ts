/*
 * Moves an existing publication of a global value to its next release stage, or undoes it. Checks
 * on the request itself and on the chosen clients run first; then one transaction reads the
 * publication, loads the queue for its key and dimensions, and writes both. The queue line and the
 * publication record share one id, which is how the line to change is found. In both branches the
 * refusals come before the first write.
 */
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { proximoEstagio, rotulosDosEstagios } from '@/contador/valores/agente'
import { agoraEmISO } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import { erroDaConfirmacao, errosDosClientes } from '../pedidoDePublicacao'
import { PUBLICACOES, type PublicacaoNaBase, type ValorGlobal } from '../tipos'
import { gravarFila, lerFila } from './filaNoBanco'
import { camposDoDegrau, conferirClientes, recusarDuasEmTeste } from './publicarNaBaseGlobal.funcao'

/** Passada adiante, tomaria o lugar do valor que a corrigiu, em todos os clientes. */
function substituida(fila: readonly ValorGlobal[], id: string): boolean {
  const esta = fila.find(linha => linha.id === id)
  // Start dates must match, and release times are compared as text, so they need one sortable
  // format. A line without `liberadaPara` counts as released to everyone. The line itself can't
  // match, because its time is not later than itself.
  return fila.some(
    ({ desfeita, liberadaPara = 'todos', vigencia, liberadaEm = '' }) =>
      !desfeita &&
      liberadaPara === 'todos' &&
      vigencia.inicio === esta?.vigencia.inicio &&
      liberadaEm > (esta?.liberadaEm ?? ''),
  )
}

const daPublicacao = { publicacaoId: umId, confirmacao: z.string().max(100) }

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({
      acao: z.literal('avancar'),
      ...daPublicacao,
      degrau: z.enum(['piloto', 'todos']),
      ambientesDoDegrau: z.array(z.string().max(100)).max(100),
    }),
    z.object({ acao: z.literal('desfazer'), ...daPublicacao, motivo: z.string().trim().max(500) }),
  ]),
  quem: cuidaDaPlataforma,
  async executar(pedido, { banco, ator }) {
    recusarSe(erroDaConfirmacao(pedido.acao, pedido.confirmacao))
    const ambientes =
      pedido.acao === 'avancar' && pedido.degrau !== 'todos' ? [...new Set(pedido.ambientesDoDegrau)] : []
    if (pedido.acao === 'desfazer') recusarSe(!pedido.motivo && 'Diga por que desfaz.')
    else recusarSe(errosDosClientes(pedido.degrau, ambientes))
    await conferirClientes(banco, ambientes)

    await banco.emNomeDe(ator).transacao(async t => {
      const caminho = `${PUBLICACOES}/${pedido.publicacaoId}`
      const publicacao = await t.ler<PublicacaoNaBase>(caminho)
      if (!publicacao) throw recusa('Esta publicação não existe mais.')
      const { id, chave, dimensoes, degrau, atualizacoes, vigencia } = publicacao
      recusarSe(publicacao.desfeitaEm && 'Esta publicação já foi desfeita.')
      const fila = await lerFila(t, chave, dimensoes)
      const trocar = (campos: object) =>
        gravarFila(
          t,
          fila,
          fila.map(linha => (linha.id === id ? { ...linha, ...campos } : linha)),
        )
      if (pedido.acao === 'desfazer') {
        const parou = atualizacoes && atualizacoes.situacao !== 'concluida'
        // The line stays in the queue, marked; `substituida` and `recusarDuasEmTeste` both skip
        // marked lines.
        trocar({ desfeita: true })
        t.atualizar(caminho, {
          desfeitaEm: agoraEmISO(),
          desfeitaPorUid: ator.uid,
          motivoDoDesfazer: pedido.motivo,
          ...(parou && { atualizacoes: { ...atualizacoes, situacao: 'interrompida_pelo_desfazer' } }),
        })
        return
      }
      // Only the stage right after the stored one is accepted, so a repeated request finds the
      // stage already changed and is refused.
      recusarSe(
        proximoEstagio(degrau) !== pedido.degrau && `Esta publicação já está em “${rotulosDosEstagios[degrau]}”.`,
      )
      recusarSe(
        substituida(fila, id) &&
          'Depois desta, publicou-se para todos outro valor com o mesmo início, e é ele que vale. Para voltar a este, publique-o de novo.',
      )
      // The line's own entry is left out: a client that already had it in test would otherwise
      // clash with the very publication being advanced.
      recusarDuasEmTeste(
        fila.filter(linha => linha.id !== id),
        vigencia.inicio,
        ambientes,
      )
      trocar(camposDoDegrau(id, pedido.degrau, ambientes))
      t.atualizar(caminho, {
        degrau: pedido.degrau,
        ambientesDoDegrau: ambientes,
        atualizacoes: { situacao: 'na_fila', geradas: 0, ambientes: 0, faltam: [] },
      })
    })
    return {}
  },
})
