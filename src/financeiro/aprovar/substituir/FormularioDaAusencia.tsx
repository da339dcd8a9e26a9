/*
 * Form for marking an absence and choosing who decides meanwhile. The fields live in one `nova`
 * object, checked in the browser by the same rules the server applies and then sent through
 * substituirAprovador. The people offered come from three searches over users, joined into one map
 * by uid that also supplies the names in the final message. After a successful save the form goes
 * back to blank.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { useAmbiente, useCollection } from '@/data/leituras/ganchos'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { ondeHaQuemDecida, quemPodeDecidir, type Usuario } from '../pessoaDoAmbiente'
import { substituirAprovador } from './chamadas'
import { errosDaSubstituicao, type NovaSubstituicao, type SubstituicaoDeAprovador } from './substituicao'

interface Props {
  autorUid: string
  ehAdmin: boolean
  existentes: readonly SubstituicaoDeAprovador[]
}

function useQuemPodeDecidir() {
  const { data: grupos } = useCollection('grupos')
  // The searches depend on the groups, so they change once the groups arrive. There are three on
  // each render, in the same order, as React requires of hooks.
  const [doPapel, doExtra, doGrupo] = ondeHaQuemDecida(grupos)
  const usuarios = [
    useCollection<Usuario>('usuarios', onde(...doPapel)),
    useCollection<Usuario>('usuarios', onde(...doExtra)),
    useCollection<Usuario>('usuarios', onde(...doGrupo)),
  ]
  // Someone found by more than one search is repeated in this list; the result is keyed by uid, so
  // the selects show them once.
  return quemPodeDecidir(
    usuarios.flatMap(({ data }) => data),
    grupos,
    useAmbiente(),
  )
}

export function FormularioDaAusencia(props: Props) {
  const { autorUid, ehAdmin } = props
  const { gravar, gravando } = useGravacao()
  // Serves as the initial state and as the state after a save. The author starts as the absent
  // person, and the period starts today.
  const emBranco: NovaSubstituicao = { deUid: autorUid, paraUid: '', inicio: hoje(), fim: '', motivo: '' }
  const [nova, setNova] = useState(emBranco)
  // Counts successful saves and is the key of the grid: going from 0 to 1 remounts the fields,
  // which drops whatever they keep inside. `nova` lives outside the grid, so it has to be reset
  // separately.
  const [marcadas, setMarcadas] = useState(0)
  const mudar = (campo: keyof NovaSubstituicao) => (valor: string) => setNova({ ...nova, [campo]: valor })
  const equipe = useQuemPodeDecidir()
  const nomeDe = (uid: string) => equipe.get(uid)?.nome

  const { erros, cobrarErros } = useErrosDoFormulario(() => {
    const todos = errosDaSubstituicao(nova, { ...props, hoje: hoje() })
    // The shared rule answers an empty substitute with a sentence about both people. Here the
    // absent one comes filled in, so a message about the substitute alone takes its place.
    return nova.paraUid ? todos : { ...todos, paraUid: 'Escolha quem decide no seu lugar.' }
  })

  async function marcar() {
    if (cobrarErros()) return
    await gravar(async () => {
      // The reset waits for the server: if the call fails, the lines below don't run and what was
      // typed stays.
      await substituirAprovador({ acao: 'criar', ...nova })
      setNova(emBranco)
      setMarcadas(marcadas + 1)
      // `nova` is still the value of the render that started the save, so the message shows the
      // saved dates and names even after setNova. An Admin marking for someone else reads "no
      // lugar de" and the name.
      const lugar = nova.deUid === autorUid ? 'no seu lugar' : `no lugar de ${nomeDe(nova.deUid)}`
      return `Pronto: de ${diaBr(nova.inicio)} a ${diaBr(nova.fim)}, ${nomeDe(nova.paraUid) || 'o substituto'} decide ${lugar}.`
    }, 'marcar a ausência')
  }

  // Called as a function, not used as a component: a component defined in here would be a new type
  // on each render and would remount its select. `disabled` locks the absent person for those who
  // are not Admin, leaving the author there.
  const pessoa = (rotulo: string, campo: 'deUid' | 'paraUid', disabled = false) => (
    <CampoForm label={rotulo} error={erros[campo]}>
      <Selecao
        ordenar
        disabled={disabled}
        value={nova[campo]}
        aoEscolher={mudar(campo)}
        vazio="Escolha…"
        opcoes={[...equipe.values()].map(({ uid, nome }) => ({ id: uid, nome }))}
      />
    </CampoForm>
  )
  return (
    <GradeDoFormulario key={marcadas} minimo="12rem">
      {pessoa('Quem vai se ausentar', 'deUid', !ehAdmin)}
      {pessoa('Quem decide no lugar', 'paraUid')}
      <CampoForm label="Início" error={erros.inicio}>
        <CampoData value={nova.inicio} aoMudar={mudar('inicio')} />
      </CampoForm>
      <CampoForm label="Fim" error={erros.fim}>
        <CampoData value={nova.fim} aoMudar={mudar('fim')} />
      </CampoForm>
      <CampoForm label="Motivo (opcional)" className={CAMPO_INTEIRO}>
        <CampoTexto maxLength={300} value={nova.motivo} aoMudar={mudar('motivo')} />
      </CampoForm>
      <div className={`${CAMPO_INTEIRO} flex justify-end`}>
        <Botao disabled={gravando} onClick={marcar}>
          Marcar a ausência
        </Botao>
      </div>
    </GradeDoFormulario>
  )
}
