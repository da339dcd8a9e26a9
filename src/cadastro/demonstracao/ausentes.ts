import type { DetalheDaOcorrencia, Ferias, Ocorrencia } from '@/afastamentos/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { datasDoPeriodo } from '@/escalas/jornada/ausenciasPorDia'
import type { Lotacao } from '@/escalas/tipos'
import type { Funcionario } from '../tipos'
import { quemSeMostra } from './primeiros'

export interface Ausencia {
  fato: Ocorrencia
  detalhe: DetalheDaOcorrencia
}

interface Equipe {
  pessoas: readonly Funcionario[]
  lotacoes: readonly Lotacao[]
  ferias: readonly Ferias[]
}

interface Caso {
  cargo: string
  sexo: 'F' | 'M'
  /** Os dias do atestado, contados de hoje; sem eles, é uma licença. */
  atestado?: readonly [de: number, ate: number]
  afastado?: true
}

const ASG = 'Auxiliar de Serviços Gerais (ASG)'

/** Além das férias: uma licença-maternidade, um afastamento que já passou ao INSS, e dois atestados curtos. */
const CASOS: readonly Caso[] = [
  { cargo: ASG, sexo: 'F', afastado: true },
  { cargo: 'Vigilante', sexo: 'M', afastado: true, atestado: [-60, -46] },
  { cargo: ASG, sexo: 'F', atestado: [-1, 0] },
  { cargo: 'Vigilante', sexo: 'M', atestado: [-1, 1] },
]
/** Longe das férias de antes e das de depois, e de uma data em que se possa ter admitido a pessoa. */
const DIAS_SEM_FERIAS = 90
const DIAS_DE_CASA = 400

function atestadoDe({ id, nome }: Funcionario, postoId: string, de: Dia, ate: Dia): Ausencia[] {
  const grupoId = `ausencia-${id.slice(7)}`
  return datasDoPeriodo(de, ate).map((data, i) => {
    const comum = { id: `${grupoId}-${i + 1}`, funcionarioId: id, data, status: 'Atestado', grupoId, postoId }
    return {
      fato: { ...comum, funcionarioNome: nome, origem: 'dp', emitidoEm: de },
      detalhe: { ...comum, motivo: 'atestado' },
    }
  })
}

/** Quem não vem hoje. O período de quem está afastado nasce com as escalas. */
export function porAusentes({ pessoas, lotacoes, ferias }: Equipe, hoje: Dia): Ausencia[] {
  const postoDe = new Map(lotacoes.map(({ funcionarioId, postoId }) => [funcionarioId, postoId]))
  const mostradas = quemSeMostra(pessoas, hoje)
  const deFerias = new Set(
    ferias
      .filter(
        ({ inicio, fim }) => fim >= somarDias(hoje, -DIAS_SEM_FERIAS) && inicio <= somarDias(hoje, DIAS_SEM_FERIAS),
      )
      .map(({ funcionarioId }) => funcionarioId),
  )
  const livres = pessoas.filter(
    ({ id, status, desligamentoEm, admissao = hoje }) =>
      postoDe.has(id) &&
      status === 'Ativo' &&
      !desligamentoEm &&
      !mostradas.has(id) &&
      !deFerias.has(id) &&
      admissao < somarDias(hoje, -DIAS_DE_CASA),
  )
  return CASOS.flatMap(({ cargo, sexo, atestado, afastado }) => {
    const i = livres.findLastIndex(pessoa => pessoa.cargo === cargo && pessoa.esocial?.sexo === sexo)
    const [pessoa] = i < 0 ? [] : livres.splice(i, 1)
    if (!pessoa) return []
    if (afastado) pessoa.status = 'Afastado'
    if (!atestado) return []
    const [de, ate] = atestado.map(dias => somarDias(hoje, dias)) as [Dia, Dia]
    return atestadoDe(pessoa, postoDe.get(pessoa.id)!, de, ate)
  })
}
