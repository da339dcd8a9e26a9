import { Coins } from 'lucide-react'
import { useMemo } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { duracaoEmHoras, mesBr } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { somaDe } from '@/data/empresa/somaDe'
import { useColecaoConferida } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CartaoDeIndicador } from '@/data/ui/graficos/CartaoDeIndicador'
import { estadoDasLeituras } from '@/financeiro/periodo/leituras'
import { formatarHorasDecimais } from '@/folha/adicionais/valorDaHora'
import { usePainel } from '../../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao, TextoApagado, TextoDoTom } from '../../../quadro/moldura/linhas'
import { MolduraDoCartao } from '../../../quadro/moldura/MolduraDoCartao'
import { useFichasDoRecorte } from '../../dp/useFichasDoRecorte'
import { contarVariaveis, type VariaveisDeAlguem } from './contasDoMes'
import { useContaDoMes, useDadosDoMes } from './useContaDoMes'

/** As horas de todos contam; o dinheiro, só o de quem tem salário na ficha. */
function somar(pessoas: readonly VariaveisDeAlguem[]) {
  const comSalario = pessoas.filter(({ temSalario }) => temSalario)
  return {
    extraMin: somaDe(pessoas, ({ extraMin }) => extraMin),
    noturnoMin: somaDe(pessoas, ({ noturnoMin }) => noturnoMin),
    horasNoturnas: somaDe(pessoas, ({ horasNoturnas }) => horasNoturnas),
    extraCentavos: somaDe(comSalario, ({ centavos }) => centavos.extra),
    noturnoCentavos: somaDe(comSalario, ({ centavos }) => centavos.noturno),
    semSalario: pessoas.length - comSalario.length,
    semHorario: pessoas.filter(({ temHorario }) => !temHorario).length,
  }
}

function useVariaveisDoMes() {
  const { fichas, ...dasFichas } = useFichasDoRecorte()
  const riscos = useColecaoConferida('postos_risco')
  const baseLegal = useFonteDaBase()
  const { dados, estado } = useDadosDoMes()
  const lidos = estadoDasLeituras(estado, dasFichas, riscos)
  const pronto = !lidos.erro && !lidos.carregando
  const comDinheiro = useMemo(
    () => (pronto && dados ? { ...dados, riscos: mapaPorId(riscos.data), baseLegal } : null),
    [pronto, dados, riscos.data, baseLegal],
  )
  const { contas, ...conta } = useContaDoMes(fichas, comDinheiro, contarVariaveis)
  const total = useMemo(() => somar((contas ?? []).filter(uma => uma !== null)), [contas])
  return { total, estado: estadoDasLeituras(lidos, conta) }
}

export function CartaoExtrasENoturno() {
  const { hoje, modo, estilo } = usePainel()
  const { total, estado } = useVariaveisDoMes()
  const icone = <Coins className="text-amber-500" />
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo="Extras e noturno do mês" icone={icone} leitura={estado} />
  const { extraMin, noturnoMin, horasNoturnas, extraCentavos, noturnoCentavos, semSalario, semHorario } = total
  if (!extraMin && !noturnoMin) return null
  const dinheiro = formatarCentavos(extraCentavos + noturnoCentavos)
  const extra = `${duracaoEmHoras(extraMin)} de extra`
  const horas = formatarHorasDecimais(horasNoturnas)
  if (modo === 'tv')
    return (
      <CartaoDeIndicador
        valor={dinheiro}
        rotulo="extras e noturno acumulados no mês"
        apoio={`${extra} · ${horas} h noturnas de pagamento`}
        tom="atencao"
        estilo={estilo}
        icone={icone}
      />
    )
  const avisos = [
    semSalario > 0 &&
      `${pluralizar(semSalario, 'ficha sem salário cadastrado ficou', 'fichas sem salário cadastrado ficaram')} fora do valor (as horas contam)`,
    semHorario > 0 && `${semHorario} sem horário na escala — a extra saiu contra o padrão de 8h e pode estar errada`,
  ].filter(aviso => aviso !== false)
  return (
    <MolduraDoCartao
      titulo="Extras e noturno do mês"
      icone={icone}
      tom={avisos.length ? 'atencao' : 'neutro'}
      rodape={[
        `competência ${mesBr(hoje.slice(0, 7))}, do dia 1 até hoje`,
        `${extra} (${formatarCentavos(extraCentavos)})`,
        `${horas} h de pagamento noturno (${formatarCentavos(noturnoCentavos)})`,
        'valor em curso, não é a folha fechada',
        ...avisos,
      ].join(' · ')}
      atalho={{ para: '/app/prefolha', texto: 'abrir a pré-folha' }}
    >
      <div>
        <p className="text-2xl font-semibold tabular-nums">
          <TextoDoTom tom="atencao">{dinheiro}</TextoDoTom>
        </p>
        <TextoApagado>acumulado da competência em curso</TextoApagado>
      </div>
      {avisos.map(aviso => (
        <LinhaDoCartao key={aviso} tom="atencao">
          {aviso}
        </LinhaDoCartao>
      ))}
    </MolduraDoCartao>
  )
}
