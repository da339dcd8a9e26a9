/*
 * Lists the month's clock-registered covers that await confirmation, as a warning, and those
 * refused, as a note. One helper filters and words both lists, differing only in the status asked
 * for.
 */
import { diaEMes } from '@/data/calendario/textos'
import type { Conferencias } from './conferencia'

export const dasCoberturas: Conferencias = ({ coberturas, funcionarios, competencia }) => {
  // Covers are kept only if the person covering is among the context's employees.
  const daEmpresa = new Set(funcionarios.map(({ id }) => id))
  // The month is matched by date prefix. A refusal reason, when present, follows a colon, as in
  // "Ana em 17/10: motivo"; without one the colon is dropped too.
  const doRelogio = (situacao: string) =>
    coberturas
      .filter(
        ({ coberturaDoRelogio, funcionarioId, data }) =>
          coberturaDoRelogio?.situacao === situacao && daEmpresa.has(funcionarioId) && data.startsWith(competencia),
      )
      .map(({ funcionarioNome, data, coberturaDoRelogio }) =>
        [`${funcionarioNome || 'Colaborador'} em ${diaEMes(data)}`, coberturaDoRelogio?.motivoRecusa]
          .filter(Boolean)
          .join(': '),
      )
  return [
    {
      nivel: 'ressalva',
      chave: 'coberturas-a-confirmar',
      casos: doRelogio('a_confirmar'),
      oQue: ['cobertura batida no relógio ainda por confirmar', 'coberturas batidas no relógio ainda por confirmar'],
    },
    {
      nivel: 'nota',
      chave: 'coberturas-recusadas',
      casos: doRelogio('recusada'),
      oQue: [
        'cobertura recusada, cujas batidas continuam valendo',
        'coberturas recusadas, cujas batidas continuam valendo',
      ],
    },
  ]
}
