import { idDoDocumento, onde } from '@nuvem/cliente/banco'
import { MAXIMO_DE_VALORES } from '@nuvem/comum/consulta'
import { UserMinus } from 'lucide-react'
import { agruparAusencias } from '@/afastamentos/ausencias/agruparAusencias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { juntarAusenciaEDetalhe } from '@/data/gravacao/ausencias'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { RoscaDoPainel } from '@/data/ui/graficos/RoscaDoPainel'
import type { Ausencia } from '@/escalas/jornada/ausenciasPorDia'
import { useAuth } from '@/sessao/contexto'
import { podeLerMotivosDasAusencias } from '@/sessao/permissoes/direitos'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'

const NAO_COBERTO = 'Não Coberto'

/** Com o motivo de cada uma, para quem o pode ler; sem ele, fica o que todos sabem. */
function useComMotivo(ausencias: readonly Ausencia[]): Ausencia[] {
  const { role, permissoes, isSuperAdmin } = useAuth()
  const le = ausencias.length > 0 && podeLerMotivosDasAusencias(role, permissoes?.papeisExtras, isSuperAdmin)
  // Num recesso faltam milhares: acima do que uma consulta aceita, as outras ficam com o que todos sabem.
  const ids = ausencias
    .map(({ id }) => id)
    .sort()
    .slice(0, MAXIMO_DE_VALORES)
  const detalhes = useColecaoConferida(le ? 'ocorrencias_detalhe' : semColecao, onde(idDoDocumento(), 'in', ids))
  return juntarAusenciaEDetalhe(ausencias, detalhes.data)
}

export function CartaoForaHoje() {
  const { ocorrenciasDeHoje, funcionarios, leitura, estilo } = usePainel()
  const comMotivo = useComMotivo(ocorrenciasDeHoje ?? [])
  if (!ocorrenciasDeHoje) return <CartaoSemLeitura titulo="Fora hoje" icone={<UserMinus />} leitura={leitura} />
  const daqui = new Set(funcionarios.map(({ id }) => id))
  const fora = comMotivo.filter(({ funcionarioId }) => daqui.has(funcionarioId))
  if (!fora.length) return null
  const deOutras = ocorrenciasDeHoje.length - fora.length
  const descobertos = fora.filter(({ status }) => status === NAO_COBERTO).length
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
