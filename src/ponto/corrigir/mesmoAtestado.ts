import { CAMPO_ID } from '@nuvem/comum/consulta'
import { pedeTrabalho } from '@/afastamentos/diasQueFaltou'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { lerComValores, lerNaPagina } from '@/data/leituras/umaVez'
import { filtroDaPessoa } from '@/escalas/batidas/batidasReunidas'
import { daPessoa, lerAlemDasBatidas } from '@/escalas/batidas/registrosDoPonto'
import { ausenciasPorDia, ORIGEM_FERIAS_AUTOMATICO } from '@/escalas/jornada/ausenciasPorDia'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import { ajustesPorDia } from '../frequencia/frequenciaDaPessoa'

const REGISTRE_INTEIRO =
  'Se é o mesmo atestado, registre-o inteiro em Ausências: é por ele que se conta o prazo do INSS.'

/** Nem o carnaval deixa alguém mais dias seguidos sem trabalho. */
const MAIOR_DESCANSO = 10

async function continuaOAtestado(funcionarioId: string, dia: Dia): Promise<boolean> {
  const periodo = { de: somarDias(dia, -MAIOR_DESCANSO), ate: somarDias(dia, -1) }
  const [lotacoes, lancado] = await Promise.all([
    lerNaPagina('escalas', ...filtroDaPessoa(funcionarioId)),
    lerAlemDasBatidas(lerNaPagina, periodo, funcionarioId),
  ])
  const postoIds = lotacoesVividas(lotacoes).flatMap(({ postoId }) => postoId || [])
  const trabalha = pedeTrabalho({ lotacoes, postos: await lerComValores('postos', CAMPO_ID, postoIds), config: null })
  let ultimo = periodo.ate
  while (ultimo > periodo.de && !trabalha(ultimo)) ultimo = somarDias(ultimo, -1)

  // O que o supervisor lança na agenda espera muitas vezes dias por quem o aprove.
  const ausencias = daPessoa(lancado.ocorrencias, funcionarioId).map(({ aprovacao, ...ausencia }) =>
    aprovacao === 'recusada' ? { ...ausencia, aprovacao } : ausencia,
  )
  const deAtestado = ausencias.filter(
    ({ status, folga, origem }) => status === 'Atestado' && !folga && origem !== ORIGEM_FERIAS_AUTOMATICO,
  )
  const ajuste = ajustesPorDia(daPessoa(lancado.ajustes, funcionarioId)).get(ultimo)
  return ajuste ? ajuste === 'atestado' : ausenciasPorDia(deAtestado).has(ultimo)
}

/** O que se diz a quem lança um dia de atestado, se o último dia de trabalho da pessoa já tinha um. */
export const avisoDoMesmoAtestado = (funcionarioId: string, dia: Dia): Promise<string> =>
  continuaOAtestado(funcionarioId, dia).then(
    continua => (continua ? REGISTRE_INTEIRO : ''),
    () => '',
  )
