/*
 * Builds the registry part of the demonstration data as a flat list of documents, each paired with
 * the name of its collection. Clients come first because their posts are the input for staffing;
 * the people, assignments, holidays and absences then follow from those posts and from the given
 * day.
 */
import type { Dia } from '@/data/calendario/dias'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { clientelaDeExemplo } from './demonstracao/clientes'
import { CARGOS, DEPARTAMENTOS, empresasDeExemplo, PRACA } from './demonstracao/empresas'
import { quadroDeExemplo } from './demonstracao/pessoas'

function gerar(hoje: Dia) {
  const { clientes, contatos, postos } = clientelaDeExemplo()
  const { pessoas, lotacoes, ferias, ausencias } = quadroDeExemplo(hoje, postos)
  const parametros = {
    id: 'dp',
    cargos: CARGOS,
    departamentos: DEPARTAMENTOS,
    cargosHistorico: [],
    localPadrao: PRACA,
  }
  // Each absence day yields two documents, the fact and its detail, kept in separate collections
  // under the same id.
  return [
    documento('config', parametros),
    ...empresasDeExemplo(hoje).map(e => documento('empresas', e)),
    ...clientes.map(c => documento('clientes', c)),
    ...contatos.map(c => documento('contatos_dos_clientes', c)),
    ...postos.map(p => documento('postos', p)),
    ...pessoas.map(p => documento('funcionarios', p)),
    ...lotacoes.map(l => documento('escalas', l)),
    ...ferias.map(f => documento('ferias', f)),
    ...ausencias.flatMap(({ fato, detalhe }) => [
      documento('ocorrencias', fato),
      documento('ocorrencias_detalhe', detalhe),
    ]),
  ]
}

export const parte: ParteDaDemonstracao = { gerar }
