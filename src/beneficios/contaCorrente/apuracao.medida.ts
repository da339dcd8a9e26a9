/*
 * Measures how the monthly apuração scales, in time and in memory, over a large invented company.
 * prepararAApuracao builds the orders and punches once, outside the measured part, and returns two
 * probes that share them: apurar runs the whole calculation through to the checked lots, and
 * memoriaCom runs the paged reading of the ponto against a fake database. medir compares sizes and
 * returns ratios with their limits, so the result depends little on the speed of the machine.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { memoriaEmUso } from '@ferramentas/medidas/memoria'
import type { Banco } from '@nuvem/servidor/banco'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import { porPessoa } from '@/escalas/batidas/registrosDoPonto'
import type { Ponto } from '@/ponto/tipos'
import { baseDoAcervo } from '../pedidos/demonstracao/pedidosDoAcervo'
import { BENEFICIOS } from '../pedidos/estados'
import { proporCompra } from '../pedidos/montar'
import type { PedidoBeneficio } from '../pedidos/tipos'
import { apuradorDaCompetencia } from './apuracaoDaCompetencia'
import { conferirLotes } from './lotes'
import { montarApuracaoParaGravar } from './montarApuracao'
import { batidasComOPosto, percorrerOPonto } from './servidor/leituras'

const competencia = DIA_DAS_MEDIDAS.slice(0, 7)
const empresaId = VIGILANCIA

/** Todos numa empresa só, e todos com um acerto no pedido. */
async function prepararAApuracao(pessoas: number) {
  const acervo = await empresaGrande(pessoas)
  const lida = baseDoAcervo(acervo, competencia, DIA_DAS_MEDIDAS)
  // Everyone is moved to the same company because both the purchase proposal and the apuração work
  // on one company at a time; otherwise part of the people would fall out of the measure.
  const base = { ...lida, funcionarios: lida.funcionarios.map(func => ({ ...func, empresaId })) }
  const propostas = BENEFICIOS.flatMap(
    beneficio =>
      proporCompra(base, { competencia, beneficio, empresaId, operadora: beneficio === 'VT' ? '' : 'vr' }).propostas,
  )
  // The lines are taken out of the orders and served by linhasDe, which finds them again because
  // the id is the proposal's chave. Each person gets a non-zero acerto so that the path that adds
  // acertos is exercised too.
  const pedidos = propostas.map(({ linhas, ...proposta }) => ({
    ...proposta,
    id: proposta.chave,
    estado: 'aprovado',
    linhasVersao: 1,
    acertos: linhas.map(({ funcionarioId }) => ({ funcionarioId, centavos: 100, porPosto: { p: 100 } })),
  })) as unknown as PedidoBeneficio[]
  const linhasDe = (pedidoId: string) => ({
    pedidoId,
    versao: 1,
    tabela: base.config.tarifasVT ?? [],
    integracoes: base.config.integracoesVT ?? [],
    ...propostas.find(({ chave }) => chave === pedidoId)!,
  })
  const batidas = porPessoa(acervo<Ponto>('pontos').filter(({ data }) => data.startsWith(competencia)))

  // A new one for each run: the apurador accumulates people and the imprint of what it read, so
  // reusing it would add one run to the next.
  const novoApurador = () =>
    apuradorDaCompetencia({ competencia, empresaId, pedidos, linhasDe, base, agora: new Date() })

  /** Como no servidor, as batidas de cada pessoa são objetos novos, que só vivem enquanto ela é apurada. */
  function percorrer() {
    const apurador = novoApurador()
    for (const id of apurador.pessoasIds) {
      const dela = (batidas.get(id) ?? []).map(batida => ({ ...batida }))
      apurador.apurar(id, { pontos: new Map([[id, dela]]), ajustes: new Map() })
    }
    return apurador
  }

  function apurar() {
    const { cabecalho, lotes } = montarApuracaoParaGravar({
      competencia,
      empresaId,
      pedidos,
      apurada: percorrer().resultado(),
      cadeia: null,
      empresaNome: '',
      versao: 1,
      gravacao: '',
      motivo: '',
      apuradoPorNome: '',
      apuradoEm: '',
    })
    return conferirLotes(cabecalho, lotes)
  }

  /** O que está preso quando a leitura do servidor chega à última pessoa, com cada batida repetida `vezes`. */
  async function memoriaCom(vezes: number) {
    // Each copy gets its own id, so that repeated punches are not taken for the same record.
    const repetidas = (id: string) =>
      (batidas.get(id) ?? []).flatMap(batida =>
        Array.from({ length: vezes }, (_, i) => ({ ...batida, id: `${batida.id}-${i}` })),
      )
    // Stands in for the database query: the third item of the first filter is read as the list of
    // people wanted, and collections other than pontos come back empty.
    const buscar = async (caminho: string, { filtros }: { filtros: [string, string, string[]][] }) =>
      caminho.endsWith('/pontos') ? filtros[0]![2].flatMap(repetidas) : []
    // Taken before the apurador exists, so that what it retains is part of the difference.
    const antes = memoriaEmUso()
    let noFim = antes
    const { pessoasIds, apurar } = novoApurador()
    const leitura = { mes: competencia, pessoasIds, fonte: batidasComOPosto }
    await percorrerOPonto({ buscar } as unknown as Banco, 'medida', leitura, (id, ponto) => {
      // Read on reaching the last person and before calculating them, when the results of the
      // others are already held. If punches were kept along the way, they would show up here.
      if (id === pessoasIds.at(-1)) noFim = memoriaEmUso()
      apurar(id, ponto)
    })
    return noFim - antes
  }
  return { apurar, memoriaCom }
}

export const medir: Medir = async () => {
  const grande = await prepararAApuracao(5_000)
  const pequena = await prepararAApuracao(1_000)
  // Five times the people should cost about five times as much; the limit of 6 leaves some slack
  // and still catches growth that is clearly worse than linear.
  const tempo = await comparar(3, grande.apurar, pequena.apurar)
  // With four times the punches, memory that followed them would give a ratio near 4. The limit of
  // 1.25 demands that it stay nearly flat, that is, that punches be released after each person.
  const memoria = (await grande.memoriaCom(4)) / (await grande.memoriaCom(1))
  return [
    { nome: 'apuração de benefícios: 5.000 pessoas ÷ 1.000', valor: tempo, limite: 6 },
    { nome: 'apuração de benefícios: memória com 4 vezes as batidas ÷ com as de sempre', valor: memoria, limite: 1.25 },
  ]
}
