/*
 * Window that creates an event tablet from a name and a venue. The draft keeps only what is typed
 * or picked; the device ID and pairing code are generated at the moment of writing. criar
 * validates, writes through gravar and, on success, passes the new id to aoCriar so the page can
 * show those credentials.
 */
import { addItem } from '@/data/gravacao/itens'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { novoCodigoDePareamento, novoDeviceId } from '@/ponto/aparelhos/dispositivo'
import type { LocalDeEvento } from '../tipos'

/**
 * Shared by both fields, so whichever one is missing shows the whole requirement.
 */
const FALTA = 'Dê um nome e escolha a casa de show.'

interface Props {
  /**
   * May include inactive venues; the select leaves out those whose status is 'Inativo'.
   */
  casas: readonly LocalDeEvento[]
  aoCriar: (id: string) => void
  aoFechar: () => void
}

export function NovoTablet({ casas, aoCriar, aoFechar }: Props) {
  const { form, mudar, alterado } = useRascunho(() => ({ nome: '', casa: '' }))
  // The draft stores the id, and the record is found again here because its name and clienteId are
  // copied into the tablet. An id that matches no venue gives undefined, which the check below
  // reports as a missing choice.
  const casa = casas.find(({ id }) => id === form.casa)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    nome: !form.nome.trim() && FALTA,
    casa: !casa && FALTA,
  }))
  const { gravar, gravando } = useGravacao({ frase: () => 'Erro ao criar (verifique as regras).' })

  async function criar() {
    // The second test repeats a rule cobrarErros already applies, but it also narrows casa for
    // TypeScript, so casa.id can be read further down.
    if (cobrarErros() || !casa) return
    // Declared outside the callback because the callback's return value is the success message;
    // the id has to leave through this variable.
    let id = ''
    const criou = await gravar(async () => {
      // The venue's name is stored beside its id, so cards and search can use it without looking
      // the venue up.
      id = await addItem('dispositivos', {
        nome: form.nome.trim(),
        tipo: 'eventos',
        eventoLocalId: casa.id,
        eventoLocalNome: casa.nome,
        clienteId: casa.clienteId ?? '',
        deviceId: novoDeviceId(),
        codigo: novoCodigoDePareamento(),
        ativo: true,
      })
      return 'Aparelho criado! Use o ID e o código do painel para parear o tablet.'
    })
    // A failed write leaves the window open with the draft intact, and aoCriar is not called with
    // an unset id.
    if (criou) aoCriar(id)
  }

  return (
    <Janela
      open
      title="Novo aparelho"
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Criar aparelho', gravando, aoClicar: criar }}
    >
      <div className="flex flex-col gap-4">
        <CampoForm label="Nome" required error={erros.nome} hint="O portão em que ele fica.">
          <CampoTexto value={form.nome} maxLength={80} aoMudar={nome => mudar(antes => ({ ...antes, nome }))} />
        </CampoForm>
        <CampoForm label="Casa" required error={erros.casa}>
          <Selecao
            ordenar
            value={form.casa}
            vazio="Escolha a casa…"
            semOpcoes={SEM_CADASTRO.casa}
            opcoes={casas.filter(({ status }) => status !== 'Inativo')}
            aoEscolher={escolhida => mudar(antes => ({ ...antes, casa: escolhida }))}
          />
        </CampoForm>
      </div>
    </Janela>
  )
}
