/*
 * Names the people who have an active assignment but may not take it up today because of their
 * documents. Records, assignments and the date come from the panel; documentosAVencer gives the
 * reason for each impediment, and the card shows it beside the name.
 */
import { ShieldAlert } from 'lucide-react'
import { useMemo } from 'react'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { pluralizar } from '@/data/texto/basico'
import { documentosAVencer } from '@/escalas/agenda/documentosAVencer'
import { usePainel } from '../../quadro/chao/usePainel'
import { CartaoSemLeitura } from '../../quadro/moldura/CartaoSemLeitura'
import { LinhaDoCartao } from '../../quadro/moldura/linhas'
import { MaisDaLista } from '../../quadro/moldura/MaisDaLista'
import { MolduraDoCartao } from '../../quadro/moldura/MolduraDoCartao'
import { useJanelaDaLista } from '../../quadro/moldura/useJanelaDaLista'

export function CartaoImpedidosDeAssumir() {
  const { funcionarios, escalas, hoje, leitura } = usePainel()
  const impedidos = useMemo(() => {
    // Missing records give an empty list just to keep the hooks running; the reading notice below
    // is what appears in that case.
    if (!funcionarios) return []
    // A Set, since one person may have several active assignments and must still be listed once.
    const escalados = new Set(escalas.flatMap(({ status, funcionarioId }) => (status === 'Ativo' ? funcionarioId : [])))
    // A lotação de quem saiu pode continuar ativa.
    const naCasa = funcionarios.filter(ficha => estaAtivaEm(ficha, hoje))
    const { impedidos: motivos } = documentosAVencer(naCasa, hoje)
    return naCasa.flatMap(({ id, nome }) => {
      // Both conditions are required: an impediment without an active assignment is left out, and
      // so is an assignment without an impediment. The result follows the order of the records.
      const motivo = escalados.has(id) && motivos.get(id)
      return motivo ? [{ id, nome, motivo }] : []
    })
  }, [funcionarios, escalas, hoje])
  // Sits before the returns so the number of hooks stays the same once the records arrive.
  const janela = useJanelaDaLista(impedidos.length)
  if (!funcionarios) return <CartaoSemLeitura titulo="Impedidos de assumir" icone={<ShieldAlert />} leitura={leitura} />
  if (!impedidos.length) return null
  return (
    <MolduraDoCartao
      titulo={`${pluralizar(impedidos.length, 'impedido', 'impedidos')} de assumir hoje`}
      icone={<ShieldAlert />}
      tom="ruim"
      rodape="documento vencido tira a pessoa do posto — e a empresa responde pela irregularidade"
      atalho={{ para: '/app/funcionarios', texto: 'abrir as fichas' }}
    >
      {impedidos.slice(janela.inicio, janela.fim).map(({ id, nome, motivo }) => (
        <LinhaDoCartao key={id} tom="ruim">
          <b>{nome}</b> — {motivo}
        </LinhaDoCartao>
      ))}
      <MaisDaLista de={janela} />
    </MolduraDoCartao>
  )
}
