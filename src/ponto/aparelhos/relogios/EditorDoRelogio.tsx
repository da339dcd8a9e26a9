/*
 * The window for editing one device: name, look, posts and coverage for a clock, just the name for
 * an event kiosk. The form starts from the record and `aoAbrir` keeps what it held at that moment;
 * `salvar` checks the name, drops deleted posts, asks before leaving a clock without posts, and
 * hands the fields to `gravar`. Activation is apart from that path: its button writes at once and
 * does not wait for Save. Without `podeEditar` the window is read-only.
 */
import { useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { updateItem } from '@/data/gravacao/itens'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { BlocoDaJanela, Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { EscolhaDoModelo } from '../../aparencia/EscolhaDoModelo'
import { normalizarPostos, postosDoRelogio } from '../../bater/postosDoRelogio'
import type { DispositivoPareado } from '../../tipos'
import { ehRelogioDePonto, estaAtivo } from '../dispositivo'
import { useAto } from '../useAto'
import type { Lugares } from '../useLugares'
import { CartaoDePareamento } from './CartaoDePareamento'
import { EscolhaDosPostosDoRelogio } from './EscolhaDosPostosDoRelogio'

/**
 * An empty list of posts widens what the clock accepts instead of narrowing it, which is the
 * opposite of what removing the last one suggests. Hence the question, with the number of posts
 * before and after.
 */
const confirmarSemPosto = (nome: string, postosHoje: number) =>
  pedirConfirmacao({
    titulo: 'Deixar o relógio sem nenhum posto?',
    tom: 'atencao',
    mensagem: 'Sem nenhum posto, este aparelho passa a aceitar qualquer pessoa escalada em qualquer posto do cliente.',
    detalhes: [
      { rotulo: 'Relógio', valor: nome },
      { rotulo: 'Postos hoje', valor: postosHoje },
      { rotulo: 'Postos depois de salvar', valor: 'nenhum (o cliente inteiro)' },
    ],
    confirmar: 'Salvar sem posto',
    cancelar: 'Voltar e escolher',
  })

const confirmarDesativacao = (nome = '') =>
  pedirConfirmacao({
    titulo: `Desativar o relógio "${nome}"?`,
    tom: 'perigo',
    mensagem:
      'O tablet cai para a tela de pareamento agora e ninguém bate ponto nele. O cadastro, os postos e o histórico ficam.\n\nPara voltar, reative aqui e pareie de novo com o código.',
    detalhes: [{ rotulo: 'Relógio', valor: nome }],
    aviso: 'Batidas que ainda não subiram não sobem mais.',
    confirmar: 'Desativar o relógio',
    cancelar: 'Manter ativo',
  })

function BotaoDeAtivar({ relogio }: { relogio: DispositivoPareado }) {
  const { ocupado, fazer } = useAto()
  const ativo = estaAtivo(relogio)
  async function trocar() {
    // Just turning off asks first, since it takes the tablet out of use. Turning on goes straight
    // to the write.
    if (ativo && !(await confirmarDesativacao(relogio.nome))) return
    // Chosen from the state before the write, so the text describes the change just made even if
    // `relogio` is updated meanwhile.
    const feito = ativo
      ? 'Relógio desativado — o tablet saiu do ar.'
      : 'Relógio reativado. Pareie o tablet de novo com o ID e o código do cartão.'
    // Writes `ativo` and nothing else: unsaved changes in the form are neither saved nor lost.
    await fazer(() => updateItem('dispositivos', relogio.id, { ativo: !ativo }), feito, 'mudar')
  }
  return (
    <Botao variante="secundario" disabled={ocupado} onClick={trocar}>
      {ativo ? 'Desativar' : 'Reativar'}
    </Botao>
  )
}

/**
 * Puts a record in the shape the form saves, with gaps filled: a missing name becomes an empty
 * string, a missing look becomes null, and coverage is true just for a stored `true`. It serves
 * both for the opening snapshot and as `ler` in `gravarEdicao`, so the two readings can be
 * compared field by field. A field added to the form belongs here too.
 */
const camposDoRelogio = (relogio: DispositivoPareado) => ({
  nome: relogio.nome ?? '',
  ...normalizarPostos(postosDoRelogio(relogio)),
  aceitaEmpresaToda: relogio.aceitaEmpresaToda === true,
  aparenciaId: relogio.aparenciaId ?? null,
})

interface Props {
  relogio: DispositivoPareado
  lugares: Lugares
  podeEditar: boolean
  aoFechar: () => void
}

export function EditorDoRelogio({ relogio, lugares, podeEditar, aoFechar }: Props) {
  // The initializer runs once, so the snapshot stays at what the person saw on opening even when
  // `relogio` changes underneath. Recomputing it on each render would lose that starting point.
  const [aoAbrir] = useState(() => camposDoRelogio(relogio))
  const [nome, setNome] = useState(relogio.nome ?? '')
  const [postos, setPostos] = useState(() => postosDoRelogio(relogio))
  const [aceitaEmpresaToda, setAceitaEmpresaToda] = useState(relogio.aceitaEmpresaToda === true)
  const [aparenciaId, setAparenciaId] = useState(relogio.aparenciaId ?? null)
  const { ocupado, fazer } = useAto()
  // A name of spaces counts as missing, because the trimmed value is the one that gets saved.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    nome: !nome.trim() && 'Dê um nome ao aparelho — é por ele que a equipe acha o relógio.',
  }))
  const dePonto = ehRelogioDePonto(relogio)

  // The window closes just when `fazer` reports success; after a failure it stays open with what
  // was typed.
  async function gravar(campos: Partial<DispositivoPareado>, feito: string) {
    const fazerAGravacao = () => gravarEdicao('dispositivos', relogio.id, aoAbrir, campos, { ler: camposDoRelogio })
    if (await fazer(fazerAGravacao, feito, 'salvar o relógio')) aoFechar()
  }

  async function salvar() {
    if (cobrarErros()) return
    const limpo = nome.trim()
    // A kiosk does not show posts, coverage or look, so none of them is written. Sending them
    // would store form values nobody saw.
    if (!dePonto) return gravar({ nome: limpo }, 'Aparelho salvo.')
    // Deleted posts leave on any save, while a post this person merely cannot see stays: with "b"
    // gone, ["a", "b", "c"] becomes ["a", "c"], but with "b" hidden all three remain. Filtering by
    // visible posts instead would silently remove other people's posts.
    const ficam = postos.filter(id => !lugares.foiApagado(id))
    // Counts what the record holds now, deleted posts included. A clock whose single post was
    // deleted goes from 1 to 0 and still asks; one that had none already goes from 0 to 0 and does
    // not.
    const postosHoje = postosDoRelogio(relogio).length
    if (!ficam.length && postosHoje && !(await confirmarSemPosto(limpo, postosHoje))) return
    return gravar(
      { nome: limpo, ...normalizarPostos(ficam), aceitaEmpresaToda, aparenciaId },
      'Relógio salvo. As mudanças valem na hora — sem parear de novo.',
    )
  }

  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title={relogio.nome || 'Relógio'}
      subtitulo={dePonto ? lugares.clientes.get(relogio.clienteId ?? '')?.nome : 'Quiosque de eventos'}
      footer={podeEditar && <BotaoDeAtivar relogio={relogio} />}
      principal={podeEditar && { rotulo: 'Salvar', gravando: ocupado, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        {!estaAtivo(relogio) && <Aviso>Desativado: nenhum tablet se pareia com ele nem bate ponto.</Aviso>}
        <CartaoDePareamento deviceId={relogio.deviceId} codigo={relogio.codigo} />
        <fieldset disabled={!podeEditar} className="flex min-w-0 flex-col gap-4">
          <CampoForm label="Nome" required error={erros.nome}>
            <CampoTexto value={nome} maxLength={80} aoMudar={setNome} />
          </CampoForm>
          {dePonto && (
            <>
              <EscolhaDoModelo rotulo="Aparência" value={aparenciaId} aoMudar={setAparenciaId} />
              <BlocoDaJanela titulo="Postos">
                <EscolhaDosPostosDoRelogio
                  valor={postos}
                  aoMudar={setPostos}
                  clienteId={relogio.clienteId}
                  lugares={lugares}
                />
              </BlocoDaJanela>
              <LinhaDeMarcar
                checked={aceitaEmpresaToda}
                aoMudar={setAceitaEmpresaToda}
                detalhe="Qualquer colaborador da empresa pode bater aqui, como cobertura a confirmar."
              >
                Aceitar cobertura
              </LinhaDeMarcar>
            </>
          )}
        </fieldset>
      </div>
    </Janela>
  )
}
