import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import type { Contrato } from '@/faturamento/tipos'
import { ESCALA_ESPECIAL } from '../jornada/familiaDaEscala'
import { historicoDaJornada, jornadaNaData } from '../jornada/jornadaPorData'
import type { Jornada, Lotacao, Posto } from '../tipos'
import { montarCadastros } from './cadastros'
import { jornadaParaGravar } from './conferirLotacao'
import { montarLoteDeEscala, planoDoLote } from './planoDoLote'

const naTurmaDo = ({ diaBase }: Lotacao): Jornada => ({ diaBase })

/** O engano que alguém acabou de cometer na segunda lotação de cada posto: um para cada alerta da tela. */
const ENGANOS: Readonly<Record<string, (colega: Lotacao) => Jornada>> = {
  Catracas: () => ({ diaBase: '' }),
  Lobby: () => ({ tipoJornada: ESCALA_ESPECIAL, diasFolga: [] }),
  'Guarita de Caminhões': () => ({ horaEntrada: '07:00', horaSaida: '07:00' }),
  'Brigada da Torre': naTurmaDo,
  'Portão dos Alunos': naTurmaDo,
}
const POSTO_COM_OUTRA_FUNCAO = 'Atendimento ao Público'
const POSTO_SEM_PREVISTOS = 'Horto'
const POSTO_DO_LOTE = 'Salas de Consulta'
const DP = { uid: 'demonstracao', nome: 'Departamento pessoal' }

/** O lote que levou a equipe à jornada de hoje, pronto para ser desfeito. */
function loteDaEquipe(equipe: readonly Lotacao[], postos: readonly Posto[], hoje: Dia) {
  const vespera = equipe[0]!.jornadasAnteriores!.at(-1)!.ate
  const { tipoJornada, horaEntrada: entrada, horaSaida: saida, intervaloMin } = jornadaParaGravar(equipe[0]!)
  const mudanca = { tipoJornada, horario: { entrada, saida }, intervaloMin, aPartirDe: somarDias(vespera, 1) }
  const escalas = equipe.map(lotacao => ({
    ...jornadaNaData(lotacao, vespera),
    jornadasAnteriores: lotacao.jornadasAnteriores!.slice(0, -1),
  }))
  const cadastros = montarCadastros({ escalas, postos, pessoas: [], clientes: [] })
  const ids = new Set(equipe.map(({ id }) => id))
  const plano = planoDoLote({ ids, mudanca, cadastros, hoje, mesAnteriorAberto: () => false })
  const motivo = 'O cliente passou a abrir às sete'
  const lote = montarLoteDeEscala(
    plano,
    mudanca,
    motivo,
    DP,
    `${mudanca.aPartirDe}T11:00:00.000Z`,
    cadastros.nomeDoPosto,
  )
  return documento('escalas_lotes', { ...lote, id: 'lote-01' })
}

function gerar(hoje: Dia, acervo: Acervo) {
  const postos = acervo<Posto>('postos')
  const postoChamado = (procurado: string) => postos.find(({ nome }) => nome === procurado)!
  const equipeDe = (posto: string) =>
    acervo<Lotacao>('escalas').filter(l => l.postoNome === posto && l.status === 'Ativo')
  const enganos = Object.entries(ENGANOS).map(([posto, errar]) => {
    const [colega, lotacao] = equipeDe(posto)
    const engano = errar(colega!)
    return documento('escalas', { id: lotacao!.id, ...engano, ...historicoDaJornada(lotacao, engano, hoje) })
  })
  const { id, contratoId, previstos: daFicha } = postoChamado(POSTO_COM_OUTRA_FUNCAO)
  const previstos = daFicha!.map(linha => ({ ...linha, funcao: 'Atendente' }))
  return [
    ...enganos,
    documento('postos', { id, previstos }),
    documento<Pick<Contrato, 'id' | 'funcoes'>>('contratos', { id: contratoId!, funcoes: previstos }),
    documento('postos', { id: postoChamado(POSTO_SEM_PREVISTOS).id, previstos: [] }),
    loteDaEquipe(equipeDe(POSTO_DO_LOTE), postos, hoje),
  ]
}

export const parte: ParteDaDemonstracao = { depoisDe: ['escalas/trocar', 'escalas/zerar'], gerar }
