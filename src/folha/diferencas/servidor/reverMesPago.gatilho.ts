/*
 * Answers a pedido by recalculating a paid month and comparing each paid line with the new result.
 * It reads the month, the acertos and the recados once, then goes through the lines in slices,
 * where recadoDaRevisao leaves or withdraws each recado. Its last step marks the pedido as done by
 * emptying `quem`, in the same document that sets it off.
 */
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { CamposDe } from '@nuvem/comum/colecoes'
import { iguais } from '@nuvem/comum/consulta'
import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { emFatias } from '@/data/trabalho/emFatias'
import { lerMesDaFolha } from '../../calculo/servidor/mesDaFolha'
import { pessoaReabertaNaFolha } from '../../folhaFechada'
import { diferencasDaLinha } from '../mudancasDepoisDoPagamento'
import { assinaturaDasDiferencas, idDoRecado } from '../recados'
import type { DiferencasDaPessoa, RecadoDoMesFechado } from '../tipos'
import { lerAcertos } from './conferirDiferencas'
import { recadoDaRevisao } from './deixarRecado'
import { caminhoDoPedido, type PedidoDeRevisao } from './pedirRevisao'

const haOQueAcertar = ({ propostas, outras }: DiferencasDaPessoa) =>
  propostas.length > 0 || outras.some(({ porDecidir }) => porDecidir)

/**
 * Refaz o mês de todos, ou só de quem mudou, uma vez por mais que tenha mudado entretanto, e deixa um recado a quem se pagou outra
 * coisa; a quem já não, tira-o.
 */
export default gatilho<PedidoDeRevisao>({
  colecao: 'meses_pagos_a_rever',
  async executar({ ambiente, id: competencia, depois }, { banco, registro }) {
    const colecao = (nome: string) => caminhoDaColecao(ambiente, nome)
    const caminho = caminhoDoPedido(ambiente, competencia)
    const pedido = await banco.ler<PedidoDeRevisao>(caminho)
    // A different `em` means that a newer pedido took this one's place, and its own event will do
    // the work. An empty `quem` is the mark written at the end of this gatilho; without this exit,
    // that write would start the review again.
    if (!depois || pedido?.em !== depois.em || pedido.quem?.length === 0) return
    const quem = pedido.quem && new Set(pedido.quem)
    const contexto = await lerMesDaFolha(banco, ambiente, { competencia, empresaId: null, hoje: hoje() })
    const acertos = await lerAcertos(banco, ambiente, competencia)
    const recados = mapaPorId(
      await banco.buscar<RecadoDoMesFechado>(colecao('recados_do_mes_fechado'), {
        filtros: [['competencia', '==', competencia]],
      }),
    )
    const pagas = contexto.fechadasDoMes.flatMap(fechada =>
      fechada.reabertaEm
        ? []
        : fechada.linhas.flatMap(linha => (!quem || quem.has(linha.funcionarioId) ? { fechada, linha } : [])),
    )
    await emFatias(
      pagas,
      async ({ fechada, linha }) => {
        const { funcionarioId } = linha
        if (pessoaReabertaNaFolha(fechada, funcionarioId)) return
        const { dispensa, daRevisao } = recados.get(idDoRecado(competencia, funcionarioId)) ?? {}
        let acertar: boolean
        try {
          const diferencas = diferencasDaLinha(contexto, fechada, linha, acertos.get(funcionarioId))
          // Do que já se disse não ser erro, sai também o recado que outra mudança, entretanto desfeita, deixou.
          acertar = haOQueAcertar(diferencas) && dispensa?.assinatura !== assinaturaDasDiferencas(diferencas)
          if (!acertar && !daRevisao) return
        } catch (erro) {
          // A conta que quebra não cala o recado dos outros.
          registro.error({ ambiente, competencia, funcionarioId, erro: String(erro) }, 'não se reviu o mês pago')
          return
        }
        // `acertar` can only be false here when an earlier review left its mark in daRevisao, and
        // then the call withdraws that recado.
        await recadoDaRevisao(banco, ambiente, { competencia, funcionarioId, ultimaMudancaEm: depois.em }, acertar)
      },
      { semPressa: true },
    )
    await banco.transacao(async t => {
      const agora = await t.ler<PedidoDeRevisao>(caminho)
      // If another change joined the pedido during the calculation, it no longer equals the one
      // read at the start and keeps its `quem`, so the people added meanwhile are not lost.
      if (agora && iguais(agora, pedido)) t.mesclar(caminho, { quem: [] } satisfies CamposDe<'meses_pagos_a_rever'>)
    })
  },
})
