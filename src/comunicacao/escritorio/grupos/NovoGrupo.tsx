/*
 * Form for creating a group for a post from the people already marked, followed by a window with
 * the result. The submission goes through a fixed order: required fields, then a confirmation if
 * the automatic option would reach people who were not marked, then the server call. The answer is
 * kept in criado, and its presence swaps the form for the result. The group itself is created
 * later by the office computer, which is why the result speaks of a queue.
 */
import { useState } from 'react'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { AcoesDoConector } from '../../contratos'
import { idAleatorio, type PessoaParaConversa } from '../comecar/pessoasParaConversa'
import { AvisoConexaoNaoOficial } from '../conexao/AvisoConexaoNaoOficial'
import { chamarAcaoDoConector } from '../conexao/chamarAcaoDoConector'
import type { PessoasDoWhatsApp } from '../tela/usePessoasDoWhatsApp'
import type { EstadoDoConector } from '../tipos'
import { previaDoEnvioAutomatico, semOsMarcados } from '../waQrMotor/publico'

type Criado = AcoesDoConector['criarGrupo']['responde']

/**
 * fora lists the marked people who will get no invite, each with the reason, so the number invited
 * can be lower than the number marked.
 */
function ResultadoDaCriacao({ criado: { aConvidar, fora, estimativa } }: { criado: Criado }) {
  return (
    <div className="flex flex-col gap-3 text-sm text-slate-700">
      <Aviso gravidade="certo">
        O pedido está na fila do computador do escritório. Com o grupo criado,{' '}
        {aConvidar === 1 ? '1 pessoa recebe o convite' : `${aConvidar} pessoas recebem o convite`}.
      </Aviso>
      <p>{estimativa}</p>
      {fora.length > 0 && (
        <div>
          <p className="font-medium text-slate-900">
            {pluralizar(fora.length, 'pessoa ficou', 'pessoas ficaram')} de fora
          </p>
          <ul className="mt-1 flex flex-col gap-0.5">
            {fora.map(({ nome, motivo }, i) => (
              <li key={i}>
                {nome} — {motivo}
              </li>
            ))}
          </ul>
        </div>
      )}
    </div>
  )
}

/** O posto em que todos os marcados estão, se houver um só. */
function postoEmComum(marcados: readonly PessoaParaConversa[]): string {
  const [primeiro, ...outros] = marcados
  // Keeps the first person's posts that everybody else also has. Posts [p1, p2] and [p2, p3] leave
  // only p2. With nobody marked there is no first person and the list is empty.
  const comuns = primeiro?.postoIds.filter(id => outros.every(({ postoIds }) => postoIds.includes(id))) ?? []
  // Two or more shared posts are ambiguous, so the field starts blank and the user has to choose.
  return comuns.length === 1 ? comuns[0]! : ''
}

interface Props {
  marcados: readonly PessoaParaConversa[]
  leitura: PessoasDoWhatsApp
  conector: EstadoDoConector | null
  aoFechar: () => void
  /**
   * Called when the result window is left, by its button or by closing it, and not at the moment
   * the request succeeds.
   */
  aoCriar: () => void
}

export function NovoGrupo({ marcados, leitura, conector, aoFechar, aoCriar }: Props) {
  const { postos, pessoas, pediramSair } = leitura
  // Uma só por janela: o mesmo pedido, repetido, dá o mesmo grupo.
  const [chave] = useState(() => idAleatorio())
  const [posto, setPosto] = useState(() => postoEmComum(marcados))
  // Comes after posto because it uses the post suggested there; with no suggestion the name starts
  // empty.
  const [nome, setNome] = useState(() => postos.find(({ id }) => id === posto)?.nome ?? '')
  const [descricao, setDescricao] = useState('')
  const [sozinho, setSozinho] = useState(false)
  const [criado, setCriado] = useState<Criado | null>(null)
  const { gravar, gravando } = useGravacao({
    frase: (erro, fazia) => mensagemDeErro(erro, fazia, 'Não consegui criar o grupo. Tente de novo.'),
  })
  // A false entry means the field has no error. The name is trimmed first, so one made only of
  // spaces counts as missing.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    posto: !posto && 'Escolha o posto do grupo.',
    nome: !nome.trim() && 'Dê um nome ao grupo.',
  }))

  // Works out who, besides the marked people, would receive the automatic invite, using the same
  // post that is sent as the group's audience. It feeds both the confirmation and the text under
  // the checkbox, so the two agree on the criterion.
  const naoMarcados = () =>
    previaDoEnvioAutomatico(
      semOsMarcados(pessoas ?? [], marcados),
      { publico: { posto } },
      Date.now(),
      pediramSair,
      conector,
    )

  // Resolves to true without asking when the automatic option is off or when it would reach nobody
  // beyond the marked people; otherwise the user's answer decides.
  async function confirma(): Promise<boolean> {
    const { n } = sozinho ? naoMarcados() : { n: 0 }
    if (!n) return true
    // Noun and verb must agree in the message: 1 gives "1 pessoa" and "recebe", 4 gives "4
    // pessoas" and "recebem".
    const [pessoa, recebe] = n === 1 ? ['1 pessoa', 'recebe'] : [`${n} pessoas`, 'recebem']
    return pedirConfirmacao({
      titulo: 'Criar com "Mandar o link sozinho" ligado?',
      tom: 'atencao',
      mensagem: `Além dos ${marcados.length} marcados, ${pessoa} do público do grupo que você não marcou também ${recebe} o convite na primeira rodada.`,
      detalhes: [
        { rotulo: 'Grupo', valor: nome.trim() },
        { rotulo: 'Marcados por você', valor: marcados.length },
        { rotulo: 'Do público, sem marcar', valor: n },
        { rotulo: 'Ritmo dos convites', valor: 'de hora em hora, das 8h às 21h' },
      ],
      confirmar: 'Criar o grupo',
      cancelar: 'Voltar',
    })
  }

  async function criar() {
    // Stops before the confirmation, so nobody is asked about a form that still lacks a post or a
    // name.
    if (cobrarErros()) return
    await gravar(async () => {
      // Declining makes no request and leaves criado null, so the form stays open with what was
      // typed.
      if (!(await confirma())) return null
      // Set only once the answer arrives. If the call fails, the form remains and the next attempt
      // sends the same chave.
      setCriado(
        await chamarAcaoDoConector('criarGrupo', {
          chave,
          tipo: 'trabalho',
          nome: nome.trim(),
          descricao: descricao.trim(),
          postoId: posto,
          pessoas: marcados.map(({ tipo, id }) => ({ tipo, id })),
          modo: sozinho ? 'automatico' : 'manual',
          confirmado: sozinho,
          publico: { posto },
        }),
      )
      return ''
    }, 'criar o grupo')
  }

  // Checked before the form is drawn, so after success the form cannot be submitted a second time.
  if (criado)
    return (
      <Janela open aoFechar={aoCriar} title="Grupo a caminho" footer={<Botao onClick={aoCriar}>Ver os grupos</Botao>}>
        <ResultadoDaCriacao criado={criado} />
      </Janela>
    )
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Criar grupo"
      subtitulo={pluralizar(marcados.length, 'pessoa marcada', 'pessoas marcadas')}
      principal={{ rotulo: 'Criar o grupo', fazendo: 'Criando…', gravando, aoClicar: criar }}
    >
      <fieldset disabled={gravando} className="flex min-w-0 flex-col gap-4">
        <AvisoConexaoNaoOficial />
        <CampoForm label="Posto" error={erros.posto} required>
          <Selecao
            ordenar
            value={posto}
            aoEscolher={id => {
              // O nome que ninguém digitou segue o posto.
              if (!nome || nome === postos.find(p => p.id === posto)?.nome)
                setNome(postos.find(p => p.id === id)?.nome ?? '')
              // The comparison above relies on posto still being the previous choice in this
              // render. Going from post A to B turns the name "A" into B's name, while a typed
              // "Equipe" is kept.
              setPosto(id)
            }}
            opcoes={postos}
          />
        </CampoForm>
        <CampoForm label="Nome do grupo" error={erros.nome} required>
          <CampoTexto maxLength={100} value={nome} aoMudar={setNome} />
        </CampoForm>
        <CampoForm label="Descrição">
          <CaixaDeTexto rows={3} maxLength={2_000} value={descricao} aoMudar={setDescricao} />
        </CampoForm>
        <LinhaDeMarcar
          checked={sozinho}
          aoMudar={setSozinho}
          detalhe={
            sozinho && posto ? naoMarcados().texto : 'Quem for escalado no posto recebe o convite sem que ninguém peça.'
          }
        >
          Mandar o link sozinho
        </LinhaDeMarcar>
      </fieldset>
    </Janela>
  )
}
