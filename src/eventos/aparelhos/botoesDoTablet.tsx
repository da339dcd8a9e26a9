/*
 * Two buttons that write straight to the tablet's record: one flips ativo, the other replaces the
 * pairing code. Each has its own useGravacao, so each is disabled only by its own write in
 * progress. The callbacks given to gravar return the success message, or null when the person
 * backs out.
 */
import { updateItem } from '@/data/gravacao/itens'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { estaAtivo, novoCodigoDePareamento } from '@/ponto/aparelhos/dispositivo'
import type { DispositivoPareado } from '@/ponto/tipos'

/**
 * The default covers only an undefined nome; a missing or blank venue is shown as a dash.
 */
const confirmarSaidaDoAr = ({ nome = '', eventoLocalNome }: DispositivoPareado) =>
  pedirConfirmacao({
    titulo: `Desativar o tablet ${nome}?`,
    tom: 'perigo',
    mensagem: 'O tablet sai do ar agora: volta para a tela de pareamento e ninguém faz check-in nele.',
    detalhes: [
      { rotulo: 'Aparelho', valor: nome },
      { rotulo: 'Casa', valor: eventoLocalNome || '—' },
    ],
    aviso: 'Reativar não basta para voltar: é preciso reativar aqui e parear o tablet de novo com o ID e o código.',
    confirmar: 'Desativar o tablet',
    cancelar: 'Manter no ar',
  })

interface Props {
  tablet: DispositivoPareado
}

export function BotaoDeAtivar({ tablet }: Props) {
  const { gravar, gravando } = useGravacao()
  // Read once per render and captured by trocar, so the question, the value written and the
  // message agree even if the record changes while the confirmation is open.
  const ativo = estaAtivo(tablet)
  const trocar = () =>
    gravar(async () => {
      // Only switching off asks first, because the tablet then leaves the air. A refusal returns
      // before updateItem, so nothing is written.
      if (ativo && !(await confirmarSaidaDoAr(tablet))) return null
      await updateItem('dispositivos', tablet.id, { ativo: !ativo })
      // Here ativo is still the state before the write, so the true branch is the message for a
      // tablet just switched off.
      return ativo
        ? 'Quiosque desativado — o tablet saiu do ar.'
        : 'Aparelho reativado. Pareie o tablet de novo com o ID e o código.'
    }, 'mudar o quiosque')
  return (
    <Botao variante="secundario" disabled={gravando} onClick={() => void trocar()}>
      {ativo ? 'Desativar' : 'Reativar'}
    </Botao>
  )
}

export function BotaoDoCodigo({ tablet }: Props) {
  const { gravar, gravando } = useGravacao()
  const trocar = () =>
    gravar(async () => {
      // Only codigo is replaced; deviceId and ativo keep their values, and no confirmation is
      // asked.
      await updateItem('dispositivos', tablet.id, { codigo: novoCodigoDePareamento() })
      return 'Código novo. O tablet pareado continua no ar.'
    }, 'trocar o código')
  return (
    <div>
      <Botao variante="escritorio" disabled={gravando} onClick={() => void trocar()}>
        Gerar outro código
      </Botao>
      <p className="mt-1 text-xs text-slate-600">Se o código chegou a quem não devia: o de agora deixa de valer.</p>
    </div>
  )
}
