/*
 * Shows one tablet's pairing card and lets an editor rename it, replace its code or switch it on
 * and off. The name goes through a draft and is written only on Salvar, which also closes the
 * window. The state and code buttons write straight to the dispositivos item and leave both the
 * window and the draft as they are. All three run through the same gravar, so gravando disables
 * the buttons while one of them is under way.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { updateItem } from '@/data/gravacao/itens'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { estaAtivo, novoCodigoDePareamento } from '@/ponto/aparelhos/dispositivo'
import { CartaoDePareamento } from '@/ponto/aparelhos/relogios/CartaoDePareamento'
import type { DispositivoPareado } from '@/ponto/tipos'

/**
 * Resolves to the answer given in the dialog and writes nothing itself. The default covers a
 * missing nome, so the title never prints "undefined"; an empty or missing eventoLocalNome shows
 * as a dash.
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
  /**
   * When false, the footer and the code button are not rendered and the fieldset is disabled,
   * while the pairing card stays visible.
   */
  podeEditar: boolean
  aoFechar: () => void
}

/** O ID e o código que se digitam no tablet, e o que se muda nele. */
export function PainelDoTablet({ tablet, podeEditar, aoFechar }: Props) {
  const { form, mudar, salvo, alterado } = useRascunho(() => ({ nome: tablet.nome ?? '' }))
  // A filled name makes the expression false, which stands for no error. A name made only of
  // spaces trims to nothing and gets the message.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ nome: !form.nome.trim() && 'Dê um nome ao aparelho.' }))
  const { gravar, gravando } = useGravacao()
  const ativo = estaAtivo(tablet)

  const trocarDeEstado = () =>
    gravar(async () => {
      // Only switching off asks first, because && skips the dialog for an inactive tablet.
      // Declining returns null before updateItem runs, so nothing changes.
      if (ativo && !(await confirmarSaidaDoAr(tablet))) return null
      // Writes the opposite of the state seen at render, and the message below is picked from that
      // same old value: ativo true means the tablet has just been switched off.
      await updateItem('dispositivos', tablet.id, { ativo: !ativo })
      return ativo
        ? 'Quiosque desativado — o tablet saiu do ar.'
        : 'Aparelho reativado. Pareie o tablet de novo com o ID e o código.'
    }, 'mudar o quiosque')

  const trocarCodigo = () =>
    gravar(async () => {
      // Only codigo is sent. The ativo flag and the deviceId are not part of this write.
      await updateItem('dispositivos', tablet.id, { codigo: novoCodigoDePareamento() })
      return 'Código novo. O tablet pareado continua no ar.'
    }, 'trocar o código')

  async function salvar() {
    if (cobrarErros()) return
    const feito = await gravar(async () => {
      // Hands over the saved values beside the new ones. The name is trimmed here and not while
      // typing, so " Porta 1 " is stored as "Porta 1".
      await gravarEdicao('dispositivos', tablet.id, salvo, { nome: form.nome.trim() })
      return 'Aparelho salvo.'
    }, 'salvar o aparelho')
    // A falsy result keeps the window open with the typed name still in the draft.
    if (feito) aoFechar()
  }

  return (
    <Janela
      open
      title={tablet.nome || 'Aparelho'}
      subtitulo={tablet.eventoLocalNome}
      alterada={alterado}
      salvando={gravando}
      onClose={aoFechar}
      footer={
        podeEditar && (
          <RodapeDoFormulario rotulo="Salvar" salvando={gravando} aoSalvar={() => void salvar()}>
            <Botao variante="secundario" disabled={gravando} onClick={() => void trocarDeEstado()}>
              {ativo ? 'Desativar' : 'Reativar'}
            </Botao>
          </RodapeDoFormulario>
        )
      }
    >
      <div className="flex flex-col gap-4">
        {!ativo && <Aviso>Fora do ar: nenhum tablet se pareia com ele.</Aviso>}
        <CartaoDePareamento deviceId={tablet.deviceId} codigo={tablet.codigo} />
        <fieldset disabled={!podeEditar} className="flex min-w-0 flex-col gap-4">
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto value={form.nome} maxLength={80} aoMudar={nome => mudar({ nome })} />
          </CampoForm>
          {podeEditar && (
            <div>
              <Botao variante="escritorio" disabled={gravando} onClick={() => void trocarCodigo()}>
                Gerar outro código
              </Botao>
              <p className="mt-1 text-xs text-slate-600">
                Se o código chegou a quem não devia: o de agora deixa de valer.
              </p>
            </div>
          )}
        </fieldset>
      </div>
    </Janela>
  )
}
