/*
 * Zeroes the scale of several people for a period. The marked people and the form go first through
 * a local plan, which catches errors and excess before any request, and then to
 * lancarEscalaZerada, which receives pedirConfirmacao so that it can ask before going on. The
 * answer becomes the notice, including who was left out and why, and aoZerar runs only after a
 * completed launch.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { agoraEmISO, hoje } from '@/data/calendario/fuso'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { errosDoPeriodo } from '../jornada/escalaZerada'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { CamposDoPeriodo, PERIODO_EM_BRANCO, pedidoDoFormulario } from '../zerar/CamposDoPeriodo'
import { lancarEscalaZerada, mensagemDoErroDoServidor } from '../zerar/lancarEscalaZerada'
import { excessoDoPlano, planoDeZerar } from '../zerar/planoDeZerar'
import type { RespostaDaEscalaZerada } from '../zerar/servidor/escalaZeradaLancar.funcao'
import { turnosNoAviso } from '../zerar/turnosNoAviso'
import type { Cadastros } from './cadastros'
import { ErroNoRodape } from './campos'

const PULADOS_A_VISTA = 3

/**
 * Everyone left out is counted, but at most PULADOS_A_VISTA are named: with 5, the notice says 5,
 * names the first 3 and ends in an ellipsis.
 */
function avisoDaEscalaZerada({ entraram, pulados, turnos }: RespostaDaEscalaZerada): string {
  const nomeados = pulados.slice(0, PULADOS_A_VISTA).map(({ nome, texto }) => `${nome}: ${texto}`)
  const frases = [
    `Escala zerada para ${entraram} pessoa(s). Elas saem da agenda e do quadro do posto, não levam falta e não entram na compra de vale.`,
    pulados.length &&
      `${pulados.length} ficaram de fora (${nomeados.join('; ')}${pulados.length > PULADOS_A_VISTA ? '; …' : ''}).`,
    ...turnosNoAviso(turnos),
  ]
  // With nobody left out, the second entry is the number 0; filtering by Boolean removes it, so no
  // stray zero reaches the text.
  return frases.filter(Boolean).join(' ')
}

interface Props {
  /** Vêm todos marcados. */
  candidatos: readonly string[]
  cadastros: Cadastros
  aoZerar: () => void
  aoFechar: () => void
}

export function JanelaDeZerar({ candidatos, cadastros, aoZerar, aoFechar }: Props) {
  const notificar = useToast()
  // Created once per opening, so a second attempt after an error carries the same batch id, as
  // does the local plan.
  const [loteId] = useState(() => novoId())
  const [form, mudar] = useState(PERIODO_EM_BRANCO)
  // Starts from the candidates and then lives on its own: later changes to the prop alter the rows
  // shown, not who is marked.
  const [marcados, setMarcados] = useState(candidatos)
  const [erro, setErro] = useState('')
  const { gravar, gravando: salvando } = useGravacao({
    frase: falha => `Não consegui gravar: ${mensagemDoErroDoServidor(falha)}. Nada foi alterado.`,
    mostrarErro: setErro,
  })
  // Derived at every render, so validation, the local plan and the request share one reading of
  // the form.
  const pedido = pedidoDoFormulario(form)
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    ...errosDoPeriodo(pedido, hoje()),
    pessoas: !marcados.length && 'Ninguém para zerar: marque as pessoas na lista.',
  }))

  async function zerar() {
    setErro('')
    if (cobrarErros()) return
    // The plan needs each person's record and lotações, taken here from the registers; the request
    // further down sends the ids alone.
    const pessoas = marcados.map(id => ({
      funcionarioId: id,
      ficha: cadastros.pessoaDe(id),
      lotacoes: cadastros.lotacoesDe(id),
    }))
    const plano = planoDeZerar(pessoas, { ...pedido, id: loteId }, { agoraISO: agoraEmISO() }, hoje())
    // An error in the plan takes precedence over its excess, and either one stops before gravar is
    // called.
    const falta = plano.erro || excessoDoPlano(plano)
    if (falta) return setErro(falta)
    const zerou = await gravar(async () => {
      const resposta = await lancarEscalaZerada(
        { acao: 'zerar', loteId, funcionarioIds: [...marcados], pedido },
        pedirConfirmacao,
      )
      // Without an answer there is nothing to announce: null keeps aoZerar from running and the
      // marks and the period stay as filled in.
      if (!resposta) return null
      notificar(avisoDaEscalaZerada(resposta))
      // The zeroing has gone through even when the shifts report an error, so that problem gets
      // its own notice after the main one.
      if (resposta.turnos.erro) notificar(`Atenção: ${resposta.turnos.erro}`, 'error')
      return ''
    })
    if (zerou) aoZerar()
  }

  // Lists the posts of lotações in force. A post whose name is missing yields an empty array,
  // which flatMap drops, so no blank item appears between the commas.
  const postosDe = (id: string) =>
    cadastros
      .lotacoesDe(id)
      .filter(lotacaoEmVigor)
      .flatMap(({ postoId }) => cadastros.nomeDoPosto(postoId) ?? [])
  // Rows come from candidatos and not from marcados, so an unmarked person stays in the list and
  // can be marked again. Re-marking appends the id at the end, which changes the order sent but
  // not the order shown.
  return (
    <Janela
      open
      size="lg"
      title="Zerar a escala"
      subtitulo="A jornada fica guardada para a volta."
      aoFechar={aoFechar}
      footer={<ErroNoRodape erro={erro} />}
      principal={{ rotulo: 'Zerar a escala', gravando: salvando, aoClicar: zerar }}
    >
      <div className="flex flex-col gap-4">
        <GrupoForm label="Pessoas" error={erros.pessoas}>
          <ul className="max-h-56 overflow-y-auto rounded-md border border-slate-200 px-3">
            {candidatos.map(id => (
              <li key={id}>
                <LinhaDeMarcar
                  checked={marcados.includes(id)}
                  aoMudar={marcar => setMarcados(marcar ? [...marcados, id] : marcados.filter(outro => outro !== id))}
                  detalhe={postosDe(id).join(', ')}
                >
                  {cadastros.pessoaDe(id)?.nome || seNaoVeio('funcionarios_quadro', 'Func. removido')}
                </LinhaDeMarcar>
              </li>
            ))}
          </ul>
        </GrupoForm>
        <CamposDoPeriodo form={form} erros={erros} mudar={mudar} />
      </div>
    </Janela>
  )
}
