import { DIA_DAS_MEDIDAS } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import type { Oportunidade } from '@/cadastro/clientes/lead/tipos'
import { cnpjDeExemplo } from '@/data/demonstracao/numeros'
import { criarSorteio } from '@/data/demonstracao/sorteio'
import { conferirLinhasDaImportacao } from './conferirLinhas'

const MAPA = { nome: 0, cnpj: 1 }

/** Metade das linhas repete um lead pelo documento; uma em quatro, pelo nome. */
function preparar(quantasLinhas: number, quantosLeads: number) {
  const sorteio = criarSorteio('planilha')
  const leads = Array.from(
    { length: quantosLeads },
    (_, i): Oportunidade => ({
      id: `l${i}`,
      nome: `Empresa ${i}`,
      etapa: 'Lead',
      ...(i % 2 === 0 && { cnpj: cnpjDeExemplo(sorteio) }),
    }),
  )
  const linhas = Array.from({ length: quantasLinhas }, (_, i) => {
    const { nome, cnpj = '' } = leads[i % quantosLeads]!
    return { numero: i + 2, celulas: [i % 4 === 1 ? nome : `Nova ${i}`, cnpj] }
  })
  return () => conferirLinhasDaImportacao(linhas, MAPA, leads, [], DIA_DAS_MEDIDAS)
}

/** Sozinha, a pequena dura menos que um respiro da máquina: dez seguidas duram o que se pode comparar. */
const VEZES = 10

export const medir: Medir = async () => {
  const pequena = preparar(200, 500)
  const dezPequenas = () => {
    for (let i = 0; i < VEZES; i++) pequena()
  }
  return {
    nome: 'conferir uma planilha de leads: 2.000 linhas e 5.000 leads ÷ 200 e 500',
    valor: VEZES * (await comparar(25, preparar(2_000, 5_000), dezPequenas)),
    limite: 12,
  }
}
