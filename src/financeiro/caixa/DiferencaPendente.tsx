/*
 * Shows one cash difference that waits for approval and, to users allowed to post expenses, a
 * button that approves it.
 */
import { diaBr } from '@/data/calendario/textos'
import { comSinal, formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { lancaDespesas } from '../direitos'
import { conferirAprovador } from './contagem'
import { type LinhaDoCaixa, ROTULOS_DO_CAIXA } from './tipos'
import { gravarMovimentoDeCaixa } from './useCaixa'

export function DiferencaPendente({ linha: { movimento, diferencaCentavos = 0, aviso } }: { linha: LinhaDoCaixa }) {
  const { ator } = useAuth()
  const { gravar, gravando } = useGravacao()
  const { id, contaId, tipo, dia, responsavel, motivo, esperadoCentavos = 0, contadoCentavos = 0 } = movimento
  // Runs the approver rule with the current user in the approver's place, so the button is
  // disabled for whoever made the entry before anything is sent. Without a user the name goes in
  // empty, but then no button is drawn.
  const ehOutraPessoa = conferirAprovador({ ...movimento, aprovador: ator?.nome ?? '', aprovadorUid: ator?.uid }).ok

  // Approval is a movement of its own, tied to the difference by refId; nothing on the original is
  // changed here. gravar receives the text the save returns.
  const aprovar = async () =>
    (await gravarMovimentoDeCaixa({ contaId, movimento: { tipo: 'aprovacao', refId: id } })).texto

  const botao = ator && lancaDespesas(ator) && (
    <Botao
      variante="secundario"
      disabled={!ehOutraPessoa || gravando}
      title={ehOutraPessoa ? 'Aprovar esta diferença' : 'Quem lançou não aprova o próprio lançamento'}
      onClick={() => gravar(aprovar, 'a aprovação')}
    >
      Aprovar
    </Botao>
  )
  return (
    <Aviso acoes={botao}>
      <p>
        <b>
          {ROTULOS_DO_CAIXA[tipo]} de {diaBr(dia)} por {responsavel}
        </b>
        {tipo === 'contagem' &&
          ` — o sistema dizia ${formatarCentavos(esperadoCentavos)} e foram contados ${formatarCentavos(contadoCentavos)}`}
        {` (${comSinal(diferencaCentavos)})`}
        {motivo && ` · ${motivo}`}
      </p>
      {aviso && <p>{aviso}</p>}
    </Aviso>
  )
}
