/*
 * Breaks today's punches down by method in a ring chart, with the total in the centre. The punches
 * come from useBatidasDoDia, and the footer adds how many face punches passed the liveness test.
 */
import { Fingerprint } from 'lucide-react'
import { agruparPor } from '@/data/empresa/agruparPor'
import { pluralizar } from '@/data/texto/basico'
import { RoscaDoPainel } from '@/data/ui/graficos/RoscaDoPainel'
import { rotuloDoMetodo } from '@/ponto/metodoDaBatida'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useBatidasDoDia } from './useBatidasDoDia'

const TITULO = 'Como o ponto foi batido hoje'

export function CartaoComoBateram() {
  const { estilo } = usePainel()
  const { batidas, estado } = useBatidasDoDia()
  if (estado.erro || estado.carregando)
    return <CartaoSemLeitura titulo={TITULO} icone={<Fingerprint />} leitura={estado} />
  const total = batidas.length
  // A day without punches draws no card, unlike a reading that is pending or failed.
  if (!total) return null
  const porRosto = batidas.filter(({ metodo }) => metodo === 'facial')
  // A face punch with no liveness value counts as not passed: 8 by face with 6 marked read as 6 of
  // 8.
  const vivos = porRosto.filter(({ liveness }) => liveness).length
  // Slices are grouped by label, so methods that share a label fall into the same slice, whose
  // value is the size of the group.
  return (
    <MolduraDoCartao
      titulo={TITULO}
      icone={<Fingerprint />}
      rodape={[
        `${pluralizar(total, 'batida', 'batidas')} hoje`,
        porRosto.length > 0 && `${vivos} de ${porRosto.length} por rosto passaram na prova de vivacidade`,
      ]
        .filter(Boolean)
        .join(' · ')}
      atalho={{ para: '/app/ponto-auditoria', texto: 'abrir a auditoria do ponto' }}
    >
      <RoscaDoPainel
        fatias={[...agruparPor(batidas, ({ metodo }) => rotuloDoMetodo(metodo))].map(([rotulo, { length }]) => ({
          rotulo,
          valor: length,
        }))}
        rotuloCentro={String(total)}
        estilo={estilo}
      />
    </MolduraDoCartao>
  )
}
