/*
 * Corrects a vehicle's current km and carries the new value to the places that repeat the wrong
 * one. In a single transaction it validates the request, finds the inspection that supplied the
 * current reading, corrects it and the known state when they match, and then updates the vehicle,
 * its history and the audit trail.
 */
import type { PartesDe } from '@nuvem/comum/colecoes'
import { recusa } from '@nuvem/comum/erros'
import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { anotarNaTrilha } from '@/data/servidor/trilha'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { estaAoAlcance } from '@/sessao/permissoes/limites'
import { validarCorrecaoDeKm } from '../regras/frota'
import type { CorrecaoDeKm, EstadoConhecidoDoVeiculo } from '../tipos'
import { lerVeiculoGuardado, ultimasVistorias } from './carroNaTransacao'

const MAXIMO_DO_HISTORICO = 200

export default funcao({
  entrada: z.object({
    veiculoId: umId,
    km: z.union([z.number(), z.string().max(20)]),
    motivo: z.string().max(2_000),
  }),
  quem: ator => atorPode(ator, 'frotaCorrigirKm'),
  executar: ({ veiculoId, ...pedido }, { banco, ator }): Promise<{ km: number }> =>
    banco.transacao(async t => {
      const raiz = `orgs/${ator.orgId}`
      const veiculo = await lerVeiculoGuardado(t, ator.orgId, veiculoId)
      if (!veiculo || !estaAoAlcance('veiculos', ator, { id: veiculoId, dados: { ...veiculo } }))
        throw recusa('Este veículo não existe mais.')
      const conferida = validarCorrecaoDeKm(veiculo.kmAtual, pedido)
      if (!conferida.ok) throw recusa(conferida.erro)
      const { km, motivo } = conferida
      // One instant serves all the records of this correction: as ISO text in the correction
      // itself and as a Date in the vehicle's history.
      const agora = new Date()
      const correcao = {
        de: veiculo.kmAtual,
        para: km,
        motivo,
        porUid: ator.uid,
        porNome: ator.nome,
        em: agora.toISOString(),
      } satisfies CorrecaoDeKm
      const { ultimaVistoria, ultimaMensal, historicoKm } = veiculo
      // A null summary stays null.
      const comOKm = <R extends { id: string } | null>(resumo: R) => resumo && { ...resumo, km }

      // Sem isto, o uso que trouxe a leitura errada continuaria a contar os km dela.
      const vistoria = (await ultimasVistorias(t, ator.orgId, veiculoId)).find(
        ({ em, status }) => status !== 'Reprovada' && em === veiculo.kmAtualEm,
      )
      // There may be no match, for instance when the current km came from an earlier correction
      // with no inspection behind it; then only the vehicle changes.
      if (vistoria) {
        const { id, kmOriginal, correcoesKm } = vistoria
        // The copy kept in the inspection leaves out the author's id; the vehicle's history keeps
        // it.
        const { porUid: _, ...feita } = correcao
        // The first reading survives repeated corrections: 15000 corrected to 1500 and then to
        // 1510 still has 15000 as kmOriginal. The newest correction goes first.
        t.atualizar(`${raiz}/vistorias/${id}`, {
          km,
          kmOriginal: kmOriginal ?? vistoria.km,
          correcoesKm: [feita, ...correcoesKm],
        })
        const estado = `${raiz}/frota_estados/${veiculoId}` as const
        const conhecido = await t.ler<EstadoConhecidoDoVeiculo>(estado)
        // The state changes only if it still holds the km of this inspection; a different value
        // came from elsewhere and must stay. The dotted path touches just that field.
        if (conhecido?.anterior?.km === vistoria.km) t.atualizar(estado, { 'anterior.km': km })
      }
      // The time of the inspection is kept as the time of the km, so that a second correction
      // finds the same inspection again. The summaries change only when they refer to it, and the
      // history drops its oldest entries past the limit.
      const campos = {
        kmAtual: km,
        kmAtualEm: vistoria?.em ?? correcao.em,
        historicoKm: [{ ...correcao, em: agora }, ...historicoKm].slice(0, MAXIMO_DO_HISTORICO),
        ...(vistoria && vistoria.id === ultimaVistoria?.id && { ultimaVistoria: comOKm(ultimaVistoria) }),
        ...(vistoria && vistoria.id === ultimaMensal?.id && { ultimaMensal: comOKm(ultimaMensal) }),
      } satisfies PartesDe<'veiculos'>
      t.atualizar(`${raiz}/veiculos/${veiculoId}`, campos)
      anotarNaTrilha(t, ator, {
        acao: 'alteracao',
        colecao: 'veiculos',
        docId: veiculoId,
        antes: veiculo,
        depois: { ...veiculo, kmAtual: km },
      })
      return { km }
    }),
})
