/*
 * Measures how the cost of one round over all of SETORES grows with the size of the company. Two
 * in-memory servers are filled with generated data, one for 5,000 people and one for 500, and the
 * same work runs on both at a fixed instant. The result goes out as a single value with its limit
 * of 12.
 */
import { DIA_DAS_MEDIDAS, empresaGrande } from '@ferramentas/medidas/empresaGrande'
import { comparar, type Medir } from '@ferramentas/medidas/medida'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { Lote } from '@nuvem/servidor/banco'
import { somarDias } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { rodarSetor } from './servidor/rodada'
import { SETORES } from './setores'

const AMBIENTE = 'medida'
const DOCUMENTOS_POR_COMMIT = 500
const AGORA = new Date(`${DIA_DAS_MEDIDAS}T15:00:00Z`)
/**
 * Shifts older than this day are left out of the load, and so is a shift with no data, since ''
 * sorts before it.
 */
const ONTEM = somarDias(DIA_DAS_MEDIDAS, -1)

const LIDAS = [
  'empresas',
  'clientes',
  'postos',
  'postos_risco',
  'funcionarios',
  'ferias',
  'ocorrencias',
  'ocorrencias_detalhe',
  'esocial_eventos',
  'escalas',
  'escalas_zeradas',
  'rescisoes',
  'turnos',
  'chamados',
  'checklists_acoes',
  'contratos',
  'oportunidades',
  'faturas',
  'despesas',
]

async function abrirCom(pessoas: number) {
  const [servidor, acervo] = await Promise.all([
    abrirServidor({ porta: 0, memoria: true, registro: 'calado' }),
    empresaGrande(pessoas),
  ])
  const guardar = async (colecao: string, documentos: readonly { id: string }[]) => {
    // 1,200 documents go out as commits of 500, 500 and 200; an empty list writes nothing.
    for (let i = 0; i < documentos.length; i += DOCUMENTOS_POR_COMMIT) {
      const lote = new Lote()
      // The id leaves the fields and becomes the last part of the path.
      for (const { id, ...dados } of documentos.slice(i, i + DOCUMENTOS_POR_COMMIT))
        lote.mesclar(`${caminhoDaColecao(AMBIENTE, colecao)}/${id}`, dados)
      await servidor.banco.semGatilhos().escrever(lote)
    }
  }
  for (const colecao of LIDAS) {
    const documentos = acervo<{ id: string; data?: string }>(colecao)
    await guardar(colecao, colecao === 'turnos' ? documentos.filter(({ data = '' }) => data >= ONTEM) : documentos)
  }
  const papeis = SETORES.map(({ id, papelPadrao: role }) => ({ id, uid: id, nome: id, role, ativo: true }))
  await guardar('usuarios', papeis)
  return servidor
}

export const medir: Medir = async () => {
  const grande = await abrirCom(5_000)
  const pequena = await abrirCom(500)
  const rodar = (meios: typeof grande) => async () => {
    for (const { id } of SETORES) await rodarSetor(meios, AMBIENTE, id, AGORA)
  }
  // The larger company has ten times the people, so a cost in plain proportion gives about 10,
  // under the limit.
  const valor = await comparar(3, rodar(grande), rodar(pequena))
  await Promise.all([grande.fechar(), pequena.fechar()])
  return { nome: 'uma rodada do Gestor em todos os setores: 5.000 pessoas ÷ 500', valor, limite: 12 }
}
