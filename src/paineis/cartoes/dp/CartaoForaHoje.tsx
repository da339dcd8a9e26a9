/*
 * Shows today's absences as a ring chart by reason, and how many posts of the absent people have
 * openings. Today's occurrences come from the dashboard and gain their details when the user may
 * read them; they are then cut to the people in the current filter. The day's schedule summaries,
 * read separately, tell which posts have vacancies, and crossing them with the absentees' posts
 * decides the card's tone.
 */
import { idDoDocumento, onde } from '@nuvem/cliente/banco'
import { MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import { UserMinus } from 'lucide-react'
import { agruparAusencias } from '@/afastamentos/ausencias/agruparAusencias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarAusenciaEDetalhe } from '@/data/gravacao/ausencias'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { RoscaDoPainel } from '@/data/ui/graficos/RoscaDoPainel'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { useAuth } from '@/sessao/contexto'
import { podeLerMotivosDasAusencias } from '@/sessao/permissoes/direitos'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { juntarResumos, resumoDasVagas } from '../../quadro/regras/vagas'

/** Com o motivo de cada uma, para quem o pode ler; sem ele, fica o que todos sabem. */
function useComMotivo(ausencias: readonly Ausencia[]): Ausencia[] {
  const { role, permissoes, isSuperAdmin } = useAuth()
  // Without the right to read reasons, or without absences, the details are not requested at all,
  // and the absences go on with what they already carry.
  const le = ausencias.length > 0 && podeLerMotivosDasAusencias(role, permissoes?.papeisExtras, isSuperAdmin)
  // Num recesso faltam milhares: acima do que uma consulta aceita, as outras ficam com o que todos sabem.
  const ids = ausencias
    .map(({ id }) => id)
    .sort()
    .slice(0, MAXIMO_DE_VALORES)
  // Details are looked up by document id using the absences' own ids, so the two documents share
  // the same id.
  const detalhes = useColecaoConferida(le ? 'ocorrencias_detalhe' : semColecao, onde(idDoDocumento(), 'in', ids))
  return juntarAusenciaEDetalhe(ausencias, detalhes.data)
}

export function CartaoForaHoje() {
  const { ocorrenciasDeHoje, funcionarios, escalas, hoje, leitura, estilo } = usePainel()
  // Runs before the check below because it calls hooks; the missing list goes in as empty.
  const comMotivo = useComMotivo(ocorrenciasDeHoje ?? [])
  const resumos = useColecaoConferida('escalas_resumos', onde('data', '==', hoje))
  const estado = estadoDasLeituras(resumos, leitura)
  if (!ocorrenciasDeHoje || estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo="Fora hoje" icone={<UserMinus />} leitura={estado} />
  const daqui = new Set(funcionarios.map(({ id }) => id))
  // Only people in the current filter count from here on, and if none of them is absent the card
  // does not appear.
  const fora = comMotivo.filter(({ funcionarioId }) => daqui.has(funcionarioId))
  if (!fora.length) return null
  // With 12 absences today and 9 of people in this filter, the footer mentions the other 3.
  const deOutras = ocorrenciasDeHoje.length - fora.length
  const ausentes = new Set(fora.map(({ funcionarioId }) => funcionarioId))
  // Posts where an absentee has an assignment in force; as a set, two absentees at the same post
  // count it once.
  const postosDeles = new Set(
    escalas.filter(l => ausentes.has(l.funcionarioId) && lotacaoEmVigor(l)).map(({ postoId }) => postoId),
  )
  const comVaga = resumoDasVagas(juntarResumos(resumos.data), hoje).postos
  // A post with a vacancy but no absentee assigned to it is left out, so the red tone speaks of
  // absences and not of every opening of the day.
  const descobertos = comVaga.filter(({ postoId }) => postosDeles.has(postoId)).length
  return (
    <MolduraDoCartao
      titulo={`${fora.length} fora hoje`}
      icone={<UserMinus />}
      tom={descobertos > 0 ? 'ruim' : 'atencao'}
      rodape={[
        pluralizar(fora.length, 'ausência registrada hoje', 'ausências registradas hoje'),
        descobertos > 0 && `${pluralizar(descobertos, 'posto ficou', 'postos ficaram')} sem cobrir`,
        deOutras > 0 && `${deOutras} de outra empresa do grupo, fora deste filtro`,
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={{ para: '/app/funcionarios', texto: 'abrir as fichas' }}
    >
      <RoscaDoPainel
        fatias={[...agruparPor(agruparAusencias(fora), ({ rotulo }) => rotulo)].map(([rotulo, periodos]) => ({
          rotulo,
          valor: periodos.length,
        }))}
        rotuloCentro={String(fora.length)}
        estilo={estilo}
      />
    </MolduraDoCartao>
  )
}
