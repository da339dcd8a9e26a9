/*
 * Checks that counting a month's shifts grows about in step with the company, by comparing one of
 * 5,000 people with one of 500 in effort and in memory.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { memoriaDe } from '@ferramentas/medidas/memoria'
import type { Funcionario } from '@/cadastro/tipos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Lotacao, Posto } from '@/escalas/tipos'
import type { Ponto } from '@/ponto/tipos'
import { apurarMedicao } from './apurarMedicao'

const competencia = DIA_DAS_MEDIDAS.slice(0, 7)

/** Uma medição por posto, cada uma com o que o servidor leria para ela. */
async function medicoesCom(pessoas: number) {
  const acervo = await empresaGrande(pessoas)
  const fichas = mapaPorId(acervo<Funcionario>('funcionarios'))
  // Grouping once by post gives each count only its own rows. Scanning the full lists for every
  // post would make the work grow with posts times rows.
  const lotacoes = agruparPor(acervo<Lotacao>('escalas'), ({ postoId }) => postoId)
  const pontos = agruparPor(acervo<Ponto>('pontos'), ({ postoId }) => postoId)
  const postos = acervo<Posto>('postos')
  // The reading and grouping above happen once; only this function is handed on to be measured.
  return () =>
    postos.map(posto =>
      apurarMedicao(
        { competencia, postos: [{ postoId: posto.id }] },
        {
          postos: [posto],
          lotacoes: lotacoes.get(posto.id) ?? [],
          pontos: pontos.get(posto.id) ?? [],
          feriados: null,
          fichaDe: id => fichas.get(id),
        },
      ),
    )
}

export const medir: Medir = async () => {
  const grande = await medicoesCom(5_000)
  const pequena = await medicoesCom(500)
  // Ten times the people against a limit of 12 leaves a fifth above strictly proportional growth.
  return [
    { nome: 'as medições de um mês: 5.000 pessoas ÷ 500', valor: await comparar(3, grande, pequena), limite: 12 },
    { nome: 'a memória delas: 5.000 pessoas ÷ 500', valor: memoriaDe(grande) / memoriaDe(pequena), limite: 12 },
  ]
}
