/*
 * Finds what the commercial sector has to chase: contracts that expired, end soon or are due for
 * adjustment, and open leads that stand still. Each source reads its collections once for the
 * whole ambiente and returns a function. That function receives one person's `alcanca` and builds
 * findings from just the records it lets through.
 */
import { ETAPAS_ABERTAS, type Oportunidade } from '@/cadastro/clientes/lead/tipos'
import type { Cliente } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { type EncerramentoDeContrato, situacaoDoContrato } from '@/faturamento/contratos/contratoSituacao'
import { terminaEmBreve } from '@/faturamento/contratos/pendenciasDoContrato'
import { type IndicesDeReajuste, sugestoesDeReajuste } from '@/faturamento/contratos/reajusteContrato'
import type { Contrato } from '@/faturamento/tipos'
import { leadsParados } from '@/vendas/leads/agenda'
import { reguasDoSetor } from '../../reguas'
import type { Fonte, ItemAchado } from '../achados'

const doComercial = reguasDoSetor('comercial')

const contratos: Fonte = {
  nome: 'Contratos',
  reguas: doComercial.filter(({ colecaoDeOrigem }) => colecaoDeOrigem === 'contratos'),
  async ler(banco, ambiente, hoje) {
    const raiz = `orgs/${ambiente}`
    const [todos, encerramentos, clientes, indices] = await Promise.all([
      banco.buscar<Contrato>(`${raiz}/contratos`),
      banco.buscar<EncerramentoDeContrato>(`${raiz}/contratos_encerramentos`),
      banco.buscar<Cliente>(`${raiz}/clientes`),
      banco.ler<IndicesDeReajuste>(`${raiz}/config/indices`),
    ])
    const encerramentosDe = agruparPor(encerramentos, ({ contratoId }) => contratoId)
    const clienteDe = mapaPorId(clientes)
    // Takes a contract or an adjustment suggestion, since both carry these two fields. A customer
    // that is not found is dropped from the text, which then reads just "Contrato 12".
    const nomeDo = ({ numero, clienteId }: { numero: string; clienteId: string }) =>
      [`Contrato ${numero}`, clienteDe.get(clienteId)?.nome].filter(Boolean).join(' · ')

    const leituraDe = (contrato: Contrato) => situacaoDoContrato(contrato, encerramentosDe.get(contrato.id) ?? [], hoje)

    // Gives at most one finding per contract: an expired one returns before the test for ending
    // soon, so the two reguas never both name it.
    function daVigencia(contrato: Contrato): ItemAchado[] {
      const leitura = leituraDe(contrato)
      const item = { chave: contrato.id, valorCentavos: contrato.valorMensalCentavos || 0 }
      if (leitura.situacao === 'vencido') {
        const texto = `${nomeDo(contrato)}: ${leitura.texto}.`
        // Without an effect date the key is left out altogether, not set to undefined.
        const desde = leitura.dataEfeito ? { desde: leitura.dataEfeito } : {}
        return [{ ...item, ...desde, reguaId: 'comercial.contratos-vencidos', texto, gravidade: 'alto' }]
      }
      if (!terminaEmBreve({ contrato, leitura }, hoje)) return []
      const texto = `${nomeDo(contrato)}: termina em ${diaBr(contrato.vigenciaFim)}.`
      return [{ ...item, reguaId: 'comercial.contratos-terminando', texto, gravidade: 'medio' }]
    }

    return alcanca => {
      const seus = alcanca('contratos', todos)
      // Ended contracts get no adjustment suggestion, though they still go through `daVigencia`
      // below.
      const vivos = seus.filter(contrato => leituraDe(contrato).situacao !== 'encerrado')
      // The key joins contract and anniversary, so the next anniversary of the same contract
      // counts as another finding.
      const reajustes = sugestoesDeReajuste({ contratos: vivos, hoje, indices }).map((sugestao): ItemAchado => {
        // At -5 days the anniversary has passed: gravity is 'alto' and `desde` is that day. At 0
        // it is still 'medio', with no `desde`.
        const atrasado = sugestao.diasParaAniversario < 0
        return {
          reguaId: 'comercial.reajustes',
          chave: `${sugestao.contratoId}/${sugestao.aniversarioISO}`,
          texto: `${nomeDo(sugestao)}: ${sugestao.explicacao}`,
          gravidade: atrasado ? 'alto' : 'medio',
          ...(atrasado && { desde: sugestao.aniversarioISO }),
        }
      })
      return [...seus.flatMap(daVigencia), ...reajustes]
    }
  },
}

const leads: Fonte = {
  nome: 'CRM & Vendas',
  reguas: doComercial.filter(({ colecaoDeOrigem }) => colecaoDeOrigem === 'oportunidades'),
  async ler(banco, ambiente, hoje) {
    const abertos = await banco.buscar<Oportunidade>(`orgs/${ambiente}/oportunidades`, {
      filtros: [['etapa', 'in', [...ETAPAS_ABERTAS]]],
    })
    // An estimate of zero or none leaves `valorCentavos` out of the finding, whereas contracts
    // without a monthly value carry 0.
    return alcanca =>
      leadsParados(alcanca('oportunidades', abertos), hoje).map(
        ({ o, motivo }): ItemAchado => ({
          reguaId: 'comercial.leads-parados',
          chave: o.id,
          texto: `${o.nome}: ${motivo}`,
          gravidade: 'medio',
          ...(o.valorEstimadoCentavos && { valorCentavos: o.valorEstimadoCentavos }),
        }),
      )
  },
}

export const fontesDoComercial: readonly Fonte[] = [contratos, leads]
