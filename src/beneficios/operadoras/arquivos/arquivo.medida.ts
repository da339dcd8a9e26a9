/*
 * Measures how the time to produce an operator's file grows with the number of people, for meal
 * and transport vouchers. It prepares the same order for a company of 5,000 and one of 1,000, and
 * compares the two runs.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medida, type Medir } from '@ferramentas/medidas/medida'
import { VIGILANCIA } from '@/cadastro/demonstracao/empresas'
import type { Empresa } from '@/cadastro/tipos'
import type { Acervo } from '@/data/demonstracao/partes'
import { contextoDoAcervo } from '@/folha/calculo/contextoDoAcervo'
import { valeTransporteDoDia } from '../../transporte/valeTransporteDoDia'
import { ajustesDosArquivos, arquivosDoMes } from './arquivosDoMes'

const DIAS = 22

function prepararOArquivo(acervo: Acervo, beneficio: 'VR' | 'VT') {
  const competencia = DIA_DAS_MEDIDAS.slice(0, 7)
  const { funcionarios, config, baseLegal } = contextoDoAcervo(acervo, {
    competencia,
    empresaId: null,
    hoje: DIA_DAS_MEDIDAS,
  })
  // People without a CPF, birth date or registration number are dropped, as a gap in the data
  // could block the file and abort the measurement.
  const pessoas = funcionarios
    .filter(({ cpf, dataNasc, matricula }) => cpf && dataNasc && matricula)
    .map(ficha => {
      const valorDiaCentavos =
        beneficio === 'VT' ? valeTransporteDoDia(ficha, config, competencia, baseLegal).centavos : 3650
      // For meal vouchers this gives 3650 × 22 = 80300 cents; transport varies with the person.
      const carga = { valorDiaCentavos, dias: DIAS, carregarCentavos: valorDiaCentavos * DIAS }
      // Everyone is put in the same company, so the run deals with one large group.
      return { func: { ...ficha, empresaId: VIGILANCIA }, postoId: null, postoNome: null, ...carga }
    })
  const pedido = {
    ...ajustesDosArquivos(config, acervo<Empresa>('empresas')),
    beneficio,
    layoutId: beneficio === 'VR' ? 'vr' : 'alelo',
    pessoas,
    competencia,
    agora: new Date(DIA_DAS_MEDIDAS),
  }
  // Preparation stays outside this function, so what gets timed is the making of the files. A
  // blocked file throws, since a run that stopped early would look fast.
  return () => {
    const [bloqueio] = arquivosDoMes(pedido, baseLegal).bloqueios
    if (bloqueio) throw new Error(`O arquivo não saiu: ${bloqueio.motivos[0]?.texto}`)
  }
}

export const medir: Medir = async () => {
  // With five times the people, purely proportional growth gives a ratio near 5; the limit of 6
  // leaves little room above that.
  const grande = await empresaGrande(5_000)
  const pequena = await empresaGrande(1_000)
  const medidas: Medida[] = []
  for (const vale of ['VR', 'VT'] as const)
    medidas.push({
      nome: `arquivo do ${vale} de uma empresa, conferido e lido de volta: 5.000 pessoas ÷ 1.000`,
      valor: await comparar(15, prepararOArquivo(grande, vale), prepararOArquivo(pequena, vale)),
      limite: 6,
    })
  return medidas
}
