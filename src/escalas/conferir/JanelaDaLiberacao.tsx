/*
 * Form that turns on an emergency release: which locks, where it applies, why and until when. It
 * opens filled in from the context and the locks that are barring, and on each render the fields
 * are assembled into one release object. That same object is validated and then saved with the
 * author and the time added, so what was checked is what gets written. The window closes after a
 * successful save; on failure it stays open with the fields as they were and the message at the
 * end.
 */
import { useState } from 'react'
import { agoraEmISO, agoraEmMs, diaNoFuso, horaDoInstante, paraISO } from '@/data/calendario/fuso'
import { addItem } from '@/data/gravacao/itens'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { useAuth } from '@/sessao/contexto'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import type { EscopoDaLiberacao } from '../tipos'
import { type ContextoDaMudanca, ESCOPOS_DA_LIBERACAO } from './liberacoes'
import { TRAVAS_DA_ESCALA, travasQueNaoSeLiberam } from './travas'
import { LIBERACOES } from './useLiberacoesValendo'
import { LIMITE_DE_HORAS_DA_LIBERACAO, validarLiberacao } from './validarLiberacao'

/**
 * Twelve hours in milliseconds. A window opened at 20:00 on the 4th suggests 08:00 on the 5th.
 */
const PRAZO_SUGERIDO_MS = 12 * 3_600_000

/**
 * The target of a scope within this context. A null alvoId under "posto" or "cliente" means the
 * context has no such target, and the select drops that option; under "global" null is the normal
 * value.
 */
const alvoDoEscopo = (escopo: EscopoDaLiberacao, { postoId, postoNome, clienteId, clienteNome }: ContextoDaMudanca) =>
  ({
    posto: { alvoId: postoId ?? null, alvoNome: postoNome ?? null },
    cliente: { alvoId: clienteId ?? null, alvoNome: clienteNome ?? null },
    global: { alvoId: null, alvoNome: null },
  })[escopo]

// No celular, o fim do formulário fica abaixo da dobra.
const trazerAVista = (caixa: HTMLElement | null) => void caixa?.scrollIntoView({ block: 'nearest' })

interface Props {
  /** As que estão barrando: já vêm marcadas. */
  travas: readonly string[]
  contexto: ContextoDaMudanca
  aoFechar: () => void
}

/**
 * The caller mounts it on opening, and the initial state is read once: locks that change in the
 * verdict afterwards do not alter what is ticked.
 */
export function JanelaDaLiberacao({ travas, contexto, aoFechar }: Props) {
  const { ator, profile, user } = useAuth()
  const [form, setForm] = useState(() => {
    // Day and hour come from the same instant. Reading the clock twice around midnight could pair
    // one day with the other's hour.
    const fim = agoraEmMs() + PRAZO_SUGERIDO_MS
    // Starts from the narrowest scope the context allows: the post, then the client, then the
    // whole company.
    const escopo: EscopoDaLiberacao = contexto.postoId ? 'posto' : contexto.clienteId ? 'cliente' : 'global'
    return { regras: travas, escopo, motivo: '', dia: diaNoFuso(fim), hora: horaDoInstante(fim) }
  })
  const [falha, setFalha] = useState('')
  const { gravar, gravando: salvando } = useGravacao({
    frase: erro => (erro as Error).message || 'Não consegui gravar a liberação. Nada foi alterado.',
    mostrarErro: setFalha,
  })
  // Merges over the latest state, not the one of this render, so two changes in a row do not erase
  // each other.
  const mudar = (campos: Partial<typeof form>) => setForm(atual => ({ ...atual, ...campos }))
  const { regras, escopo, motivo, dia, hora } = form
  // An empty list of limits means the person is not restricted to certain posts; the company-wide
  // option is offered on that condition.
  const cuidaDeTodos = !!ator && !limitesDaPessoa('postos', ator).length

  // With day or hour missing, valeAte is left empty instead of converting half a date. With both,
  // "2027-01-05" and "08:00" become paraISO('2027-01-05T08:00'). The motive is trimmed here, so
  // spaces alone reach the validation as an empty text.
  const liberacao = {
    escopo,
    ...alvoDoEscopo(escopo, contexto),
    regras: [...regras],
    motivo: motivo.trim(),
    valeAte: dia && hora ? paraISO(`${dia}T${hora}`) : '',
  }
  const { erros, cobrarErros } = useErrosDoFormulario(() => porCampo(validarLiberacao(liberacao, agoraEmISO())))

  // Errors in the fields stop it before anything is written.
  async function ligar() {
    // Clearing the old message removes its box, so a second failure mounts it anew and scrolls it
    // into view again.
    setFalha('')
    if (cobrarErros()) return
    const ligou = await gravar(async () => {
      // Uses "||" so that an empty name also falls through to the e-mail and then to the fixed
      // text.
      const porNome = profile?.nome || user?.email || 'sem identificação'
      await addItem(LIBERACOES, {
        ...liberacao,
        porNome,
        porUid: user?.uid ?? '',
        criadaEm: agoraEmISO(),
        cancelada: false,
      })
      return ''
    })
    // Closing on failure would throw away the typed form, since the state lives in this component.
    if (ligou) aoFechar()
  }

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Escalar por emergência"
      principal={{ rotulo: 'Ligar a liberação', gravando: salvando, aoClicar: ligar }}
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm text-slate-700">
          A regra continua valendo: a trava se solta por algumas horas, e o seu nome fica no registro.
        </p>
        <GrupoForm
          label="Travas a liberar"
          error={erros.regras}
          hint={`Não se liberam: ${travasQueNaoSeLiberam.map(({ rotulo }) => rotulo.toLowerCase()).join('; ')}.`}
        >
          {TRAVAS_DA_ESCALA.filter(({ liberavel }) => liberavel).map(({ id, rotulo }) => (
            <LinhaDeMarcar
              key={id}
              checked={regras.includes(id)}
              aoMudar={marcada => mudar({ regras: marcada ? [...regras, id] : regras.filter(outra => outra !== id) })}
            >
              {rotulo}
            </LinhaDeMarcar>
          ))}
        </GrupoForm>
        <CampoForm label="Onde vale" error={erros.escopo} hint={alvoDoEscopo(escopo, contexto).alvoNome}>
          <Selecao
            value={escopo}
            aoEscolher={escopo => mudar({ escopo: escopo as EscopoDaLiberacao })}
            opcoes={ESCOPOS_DA_LIBERACAO.filter(({ valor }) =>
              valor === 'global' ? cuidaDeTodos : alvoDoEscopo(valor, contexto).alvoId,
            )}
          />
        </CampoForm>
        <CampoForm label="Motivo da emergência" required error={erros.motivo} hint="Aparece no papel e no histórico.">
          <CaixaDeTexto value={motivo} maxLength={500} aoMudar={motivo => mudar({ motivo })} />
        </CampoForm>
        <div className="grid grid-cols-[1fr_7rem] gap-3">
          <CampoForm
            label="Vale até o dia"
            error={erros.validade}
            hint={`No máximo ${LIMITE_DE_HORAS_DA_LIBERACAO} horas.`}
          >
            <CampoData value={dia} aoMudar={dia => mudar({ dia })} />
          </CampoForm>
          <CampoForm label="Hora">
            <CampoHora value={hora} aoMudar={hora => mudar({ hora })} />
          </CampoForm>
        </div>
        {falha && (
          <div ref={trazerAVista}>
            <Aviso gravidade="impede" papel="alert">
              {falha}
            </Aviso>
          </div>
        )}
      </div>
    </Janela>
  )
}
