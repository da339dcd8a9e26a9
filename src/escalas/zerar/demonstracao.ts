import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { lotacaoAtivaPorPessoa } from '../jornada/lotacao'
import type { Lotacao, PeriodoZerado } from '../tipos'
import { idDoPeriodo } from './planoDeZerar'
import { copiaDoPeriodo } from './trilha'

const LOTE = 'exemplo'
const POR = 'Departamento pessoal'

const casos = (hoje: Dia): Omit<PeriodoZerado, 'id'>[] => [
  { inicio: somarDias(hoje, -24), fim: null, motivo: 'inss-doenca', observacao: 'Perícia já agendada' },
  { inicio: somarDias(hoje, -18), fim: somarDias(hoje, 11), motivo: 'licenca-nao-remunerada', observacao: null },
]

function gerar(hoje: Dia, acervo: Acervo) {
  const lotacaoDe = lotacaoAtivaPorPessoa(acervo<Lotacao>('escalas'))
  const afastados = acervo<Funcionario>('funcionarios').filter(p => p.status === 'Afastado' && lotacaoDe.has(p.id))
  return casos(hoje).flatMap((caso, i) => {
    const { id: funcionarioId, nome } = afastados[i]!
    const em = `${caso.inicio}T13:00:00.000Z`
    const periodo = { ...caso, id: idDoPeriodo(LOTE, funcionarioId), loteId: LOTE, salario: null, porNome: POR, em }
    return [
      documento('escalas', { id: lotacaoDe.get(funcionarioId)!.id, escalaZerada: [periodo] }),
      documento(
        'escalas_zeradas',
        copiaDoPeriodo(periodo, { funcionarioId, nome }, [{ acao: 'zerar', porNome: POR, em }]),
      ),
    ]
  })
}

export const parte: ParteDaDemonstracao = { depoisDe: ['escalas'], gerar }
