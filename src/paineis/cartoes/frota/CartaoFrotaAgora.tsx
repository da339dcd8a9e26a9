/*
 * Splits the active cars into in use, available and in maintenance, and draws them as a ring
 * chart. The cars and the reading state come from useFrotaAtiva; the card gives way to a reading
 * notice while that is loading or failed, and disappears when there are no cars.
 */
import { CarFront } from 'lucide-react'
import { pluralizar } from '@/data/texto/basico'
import { corDoTom } from '@/data/ui/graficos/estiloDoGrafico'
import { RoscaDoPainel } from '@/data/ui/graficos/RoscaDoPainel'
import { estadoDoVeiculo } from '@/frota/regras/frota'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { ABRIR_A_FROTA, MOTIVO_DA_FROTA, useFrotaAtiva } from './useFrotaAtiva'

const TITULO = 'Frota agora'

export function CartaoFrotaAgora() {
  const { estilo } = usePainel()
  const { carros, leitura } = useFrotaAtiva()
  if (leitura.erro || leitura.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<CarFront />} leitura={leitura} motivo={MOTIVO_DA_FROTA} />
  if (!carros.length) return null
  const parados = carros.filter(({ manutencao }) => manutencao.abertas > 0)
  // Maintenance wins over use: a car in both conditions counts as stopped. This keeps the groups
  // disjoint, so the subtraction for 'disponível' cannot go negative: 10 cars, 2 stopped and 5 in
  // use leave 3.
  const emUso = carros.filter(carro => !parados.includes(carro) && estadoDoVeiculo(carro).estado === 'em-uso')
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<CarFront />}
      tom={parados.length ? 'atencao' : 'neutro'}
      rodape={`${pluralizar(carros.length, 'carro ativo', 'carros ativos')} · em uso = a última vistoria foi uma retirada · manutenção = aberta e bloqueando a retirada`}
      atalho={ABRIR_A_FROTA}
    >
      <RoscaDoPainel
        estilo={estilo}
        fatias={[
          { rotulo: 'em uso', valor: emUso.length },
          { rotulo: 'disponível', valor: carros.length - emUso.length - parados.length },
          { rotulo: 'em manutenção', valor: parados.length, cor: corDoTom('atencao', estilo) },
        ]}
      />
    </MolduraDoCartao>
  )
}
