/*
 * Adds an origin to the map of sources or removes one, after the typed confirmation passes its
 * check. Both paths write through a database handle bound to the person asking, inside one
 * transaction. Removal also closes the readings from that origin still awaiting a check, and the
 * answer counts what was closed.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { recusa, recusarSe } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { umId } from '@/data/servidor/umId'
import { primeiroErro } from '@/data/ui/formulario/errosPorCampo'
import { cuidaDaPlataforma } from '@/sessao/permissoes/ator'
import type { LeituraDaFonte } from '../leitura'
import { erroDaConfirmacao, errosDaOrigem } from '../pedidoDePublicacao'
import { FONTES, LEITURAS, type OrigemDoMapa } from '../tipos'

const texto = (maximo: number) => z.string().trim().max(maximo)

/**
 * The host is lower-cased because the reader compares it with URL.hostname, which comes out in
 * lower case.
 */
const origem = z.object({
  host: texto(253).toLowerCase(),
  prefixo: texto(300),
  nivel: z.enum(['oficial_do_orgao', 'oficial_hospedado_por_terceiro', 'auxiliar']),
  orgao: texto(200),
  vinculoProvado: z.object({ url: texto(1_000), em: texto(10) }).nullable(),
})

export default funcao({
  entrada: z.discriminatedUnion('acao', [
    z.object({ acao: z.literal('incluir'), confirmacao: texto(100), origem }),
    z.object({
      acao: z.literal('retirar'),
      origemId: umId,
      confirmacao: texto(100),
      motivo: texto(500),
    }),
  ]),
  quem: cuidaDaPlataforma,
  async executar(pedido, { banco, ator }) {
    recusarSe(erroDaConfirmacao(pedido.acao, pedido.confirmacao))
    const doBanco = banco.emNomeDe(ator)
    if (pedido.acao === 'incluir') {
      recusarSe(primeiroErro(errosDaOrigem(pedido.origem)))
      await doBanco.transacao(async t => {
        const { host, prefixo } = pedido.origem
        // The same host may appear again with another prefix; just the exact pair is a duplicate.
        const mapa = await t.buscar<OrigemDoMapa>(FONTES)
        recusarSe(
          mapa.some(outra => outra.host === host && outra.prefixo === prefixo) && 'Esta origem já está no mapa.',
        )
        t.criar(`${FONTES}/${novoId()}`, pedido.origem)
      })
      return { leiturasRetiradas: 0, propostasRetiradas: 0 }
    }
    // The text was already trimmed, so a reason made of spaces is refused as empty.
    recusarSe(!pedido.motivo && 'Diga por que a retira.')
    return doBanco.transacao(async t => {
      const caminho = `${FONTES}/${pedido.origemId}`
      if (!(await t.ler(caminho))) throw recusa('Esta origem já não está no mapa.')
      // Readings already published or dismissed keep their state. Two waiting readings with 3 and
      // 1 proposals give leiturasRetiradas 2 and propostasRetiradas 4.
      const esperando = await t.buscar<LeituraDaFonte>(LEITURAS, { filtros: [['situacao', '==', 'a_conferir']] })
      const dela = esperando.filter(({ origemId }) => origemId === pedido.origemId)
      for (const { id } of dela) t.atualizar(`${LEITURAS}/${id}`, { situacao: 'fonte_retirada', motivo: pedido.motivo })
      t.apagar(caminho)
      return {
        leiturasRetiradas: dela.length,
        propostasRetiradas: dela.reduce((soma, { propostas }) => soma + propostas.length, 0),
      }
    })
  },
})
