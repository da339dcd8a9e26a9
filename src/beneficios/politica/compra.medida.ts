/*
 * Times the month's benefit purchase at different sizes and returns two ratios, each with a
 * ceiling: how the cost grows with headcount, and how much conventions from other places add to
 * it. Preparation runs once per scenario and hands back a function, so building the month and the
 * people's options stays out of what is timed.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { Acervo } from '@/data/demonstracao/partes'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import { lugarDaPessoa } from '@/folha/calculo/pessoaDaPrevia'
import { calcularCompraDoMes } from '../compraDeBeneficio'

function prepararACompra(acervo: Acervo, deOutrosLugares = 0) {
  const competencia = DIA_DAS_MEDIDAS.slice(0, 7)
  const mes = contextoDoAcervo(acervo, { competencia, empresaId: null, hoje: DIA_DAS_MEDIDAS })
  const pessoas = mes.funcionarios.map(ficha => ({ ficha, opcoes: { ...lugarDaPessoa(mes, ficha), competencia } }))
  const daCasa = mes.config.politicasBeneficio ?? []
  // The house's own conventions taken in turn, with id and municipality swapped, so the extra load
  // has the shape of the real one.
  const deFora = Array.from({ length: deOutrosLugares }, (_, i) => ({
    ...daCasa[i % daCasa.length]!,
    id: `de-fora-${i}`,
    municipios: [`Outra cidade ${i}`],
  }))
  return () => {
    // Uma lista nova a cada volta: conferi-la faz parte do que se mede.
    const config = { ...mes.config, politicasBeneficio: [...daCasa, ...deFora] }
    for (const { ficha, opcoes } of pessoas) calcularCompraDoMes(ficha, config, opcoes, mes.baseLegal)
  }
}

export const medir: Medir = async () => {
  const grande = await empresaGrande(5_000)
  const de5000 = prepararACompra(grande)
  const de1000 = prepararACompra(await empresaGrande(1_000))
  // Five times the people at linear cost gives about 5, so 6 tolerates a fifth more.
  return [
    { nome: 'compra de benefícios do mês: 5.000 pessoas ÷ 1.000', valor: await comparar(9, de5000, de1000), limite: 6 },
    {
      nome: 'compra de benefícios do mês: com 50 convenções de outros lugares ÷ sem elas',
      valor: await comparar(9, prepararACompra(grande, 50), de5000),
      limite: 1.2,
    },
  ]
}
