/*
 * Switches the Central on or off, in both cases after the user types a confirmation word.
 * marca.acesso decides which side appears: the activation card, which first lists what will lock,
 * or a folded section for switching off. Both end in the same Confirmacao form, which takes its
 * server call, label and success text from ATOS.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { type FormEvent, useState } from 'react'
import { agoraEmMs } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { quemVoltaAEntrar } from '../convidar/quemEntra'
import { Girando } from '../Girando'
import { camposPorTela, tituloDoGrupo } from './camposPorTela'
import { useCentralDoAmbiente, vemAtivar } from './centralDoAmbiente'
import { ID_DA_CONFIRMACAO } from './ListaDaAtivacao'
import { palavraConfere } from './palavras'
import { ambiente } from './textos'

/**
 * The keys must match those of PALAVRAS and the button texts in ambiente, because tipo indexes all
 * three.
 */
const ATOS = {
  ativar: {
    chamar: noServidor<typeof import('./servidor/contabilAtivar.funcao')>('contabilAtivar'),
    rotulo: ambiente.confirmeAtivar,
    feito: 'Central ativada. Agora convide o contador (Contadores e permissões).',
  },
  desligar: {
    chamar: noServidor<typeof import('./servidor/contabilDesligar.funcao')>('contabilDesligar'),
    rotulo: ambiente.confirmeDesligar,
    feito: 'Central desligada. Nada foi apagado.',
  },
}

/**
 * Ativar and Desligar are never mounted together, so this form appears once and its field id stays
 * unique on the page.
 */
function Confirmacao({ tipo }: { tipo: keyof typeof ATOS }) {
  const { orgId, podeAgir, motivoDeNaoAgir } = useCentralDoAmbiente()
  const { gravar, gravando: enviando } = useGravacao()
  const [confirmacao, setConfirmacao] = useState('')
  const [parametros] = useParametrosDaUrl()
  const { chamar, rotulo, feito } = ATOS[tipo]

  function enviar(evento: FormEvent) {
    evento.preventDefault()
    // The field is cleared only after the server call succeeds. If it fails, the typed word stays
    // and the user can submit again without retyping.
    void gravar(async () => {
      // The word goes to the server as typed, with its spaces and case; the comparison on the
      // button works on its own normalised copy.
      await chamar({ orgId, confirmacao })
      setConfirmacao('')
      return feito
    }, `${tipo} a Central`)
  }

  // Whoever cannot act sees the reason in place of the form. The field then does not exist, and
  // focusing it from the checklist does nothing.
  if (!podeAgir) return <Aviso gravidade="info">{motivoDeNaoAgir}</Aviso>
  // Focus is taken on opening only for activation and only when the URL carries ir=ativar;
  // otherwise the page would jump to the field on each visit. The button stays disabled while a
  // call is running, which prevents a second submission, and until the word matches the one for
  // this tipo.
  return (
    <form onSubmit={enviar} className="flex flex-wrap items-end gap-3">
      <CampoForm label={rotulo} className="w-64 max-sm:w-full">
        <CampoTexto
          id={ID_DA_CONFIRMACAO}
          autoFocus={tipo === 'ativar' && vemAtivar(parametros)}
          autoComplete="off"
          value={confirmacao}
          aoMudar={setConfirmacao}
        />
      </CampoForm>
      <Botao
        type="submit"
        variante={tipo === 'ativar' ? 'primario' : 'perigo'}
        disabled={enviando || !palavraConfere(tipo, confirmacao)}
        icone={enviando && <Girando />}
      >
        {ambiente[tipo]}
      </Botao>
    </form>
  )
}

function Ativar() {
  // Worked out from the vinculos and the current time on each render; the notice below appears
  // only when there is text to show.
  const quemVolta = quemVoltaAEntrar(useCentralDoAmbiente().vinculos, agoraEmMs())
  return (
    <Cartao>
      <CartaoTitulo>{ambiente.ativar}</CartaoTitulo>
      <div className="flex flex-col gap-2 rounded-lg border border-slate-200 bg-slate-50 p-3 text-sm text-slate-700">
        <h4 className="font-semibold text-slate-900">{ambiente.camposTitulo}</h4>
        {camposPorTela().map(grupo => (
          <div key={grupo.onde}>
            <p>
              <span className="font-medium text-slate-900">{tituloDoGrupo(grupo)}:</span>{' '}
              {grupo.travam.length ? `${grupo.travam.join('; ')}.` : ambiente.nadaTravaAqui}
            </p>
            {grupo.aindaComAEquipe.length > 0 && (
              <p className="text-xs text-slate-600">
                {ambiente.aindaComAEquipe} {grupo.aindaComAEquipe.join('; ')}.
              </p>
            )}
          </div>
        ))}
      </div>
      <p className="my-3 text-sm text-slate-700">
        Ativar não trava nada ainda: o contador entra, confere e publica a linha de base; a trava só liga depois que
        você aprovar.
      </p>
      <p className="mb-3 text-sm text-slate-700">{ambiente.retencoesComACentral}</p>
      {quemVolta && <Aviso className="mb-3">{quemVolta}</Aviso>}
      <Confirmacao tipo="ativar" />
    </Cartao>
  )
}

/**
 * Starts closed, so switching off takes opening the section, typing the word and pressing the
 * button.
 */
const Desligar = () => (
  <details className="cartao text-sm">
    <summary className="cursor-pointer font-semibold text-slate-900">{ambiente.desligar}</summary>
    <p className="my-3 text-slate-700">{ambiente.desligarExplica}</p>
    <Confirmacao tipo="desligar" />
  </details>
)

export function PainelLigarDesligar() {
  return useCentralDoAmbiente().marca.acesso ? <Desligar /> : <Ativar />
}
