/*
 * Shows how many of the people expected so far today have clocked in, as a gauge coloured by the
 * percentage. It takes the live presence from the panel and ends in one of three ways: the
 * no-reading card while there is no live presence, a written reason while nobody is expected yet,
 * or the gauge with its footer. The link of the gauge opens the real-time list already filtered on
 * the people who need attention.
 */
import { Gauge } from 'lucide-react'
import { tomDoPercentual } from '@/data/ui/graficos/estiloDoGrafico'
import type { PresencaAoVivo } from '@/ponto/conferir/presenca/presencaAoVivo'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MotivoDoCartao } from '../../quadro/moldura/linhas'
import { MedidorDoCartao } from '../../quadro/moldura/MedidorDoCartao'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { fraseAntesDaHora } from '../../quadro/regras/chegada'

const TITULO = 'Presença agora'
const PRESENCA = '/app/ponto-tempo-real'

interface Dia {
  temGente: boolean
  temEscala: boolean
  aoVivo: PresencaAoVivo
}

/** Sem ninguém esperado o percentual sairia 100%, e não seria verdade. */
function porQueNaoHaNumero({ temGente, temEscala, aoVivo }: Dia): string {
  // These totals cover the whole day. The caller only gets here when esperadosAteAgora is 0, so
  // esperados can still be above zero.
  const { esperados, folgas, justificados } = aoVivo.geral
  // Primeiro a escala: a empresa que acaba de chegar não tem ninguém, e a lista dela já veio.
  if (!temEscala)
    return 'Não há escala ativa neste ambiente. Sem escala não existe quem esperar, e o percentual não teria base.'
  if (!temGente)
    return 'A lista de pessoas ainda não chegou nesta tela — sem ela o percentual sairia 100% sem ninguém medido.'
  // People are expected later today but no entry time has come yet: at 05:00, with entries at
  // 07:00, 08:00 and 14:00, the sentence speaks of 3 people.
  if (esperados) return fraseAntesDaHora(esperados)
  return folgas || justificados
    ? `Hoje ninguém é cobrado: ${folgas} de folga e ${justificados} com falta justificada — os dois ficam fora da conta de presença, de propósito.`
    : 'Ninguém escalado para hoje tem horário de entrada que permita medir presença.'
}

export function CartaoPresencaAgora() {
  const { aoVivo, leitura, funcionarios, escalas } = usePainel()
  if (!aoVivo) return <CartaoSemLeitura titulo={TITULO} icone={<Gauge />} leitura={leitura} />
  const { bateram, esperadosAteAgora, atrasados, faltando, semComoConfirmar, justificados, folgas, pct } = aoVivo.geral
  // Zero expected must leave before the gauge, since the percentage has no base then and the
  // footer would read 0 de 0.
  if (!esperadosAteAgora)
    return (
      <MolduraDoCartao
        titulo={TITULO}
        icone={<Gauge />}
        atalho={{ para: PRESENCA, texto: 'abrir a presença em tempo real' }}
      >
        <MotivoDoCartao>
          {porQueNaoHaNumero({
            temGente: funcionarios.length > 0,
            temEscala: escalas.some(({ status }) => status === 'Ativo'),
            aoVivo,
          })}
        </MotivoDoCartao>
      </MolduraDoCartao>
    )
  const tom = tomDoPercentual(pct)
  // Missing people win over unconfirmed ones: with 1 missing and 2 unconfirmed the link filters on
  // faltando. With neither, the suffix is empty and the full list opens.
  const deQuem = faltando ? '?situacao=faltando' : semComoConfirmar ? '?situacao=semComoConfirmar' : ''
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<Gauge />}
      tom={tom}
      rodape={[
        `${bateram} de ${esperadosAteAgora} bateram a entrada`,
        semComoConfirmar > 0 && `${semComoConfirmar} sem como confirmar`,
        atrasados > 0 && `${atrasados} atrasado(s)`,
        justificados > 0 && `${justificados} justificado(s), fora da conta`,
        folgas > 0 && `${folgas} de folga`,
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={{ para: PRESENCA + deQuem, texto: 'ver quem é, posto a posto' }}
    >
      <MedidorDoCartao
        pct={pct}
        rotulo="de quem é esperado até agora"
        apoio={`${bateram}/${esperadosAteAgora}`}
        tom={tom}
      />
    </MolduraDoCartao>
  )
}
