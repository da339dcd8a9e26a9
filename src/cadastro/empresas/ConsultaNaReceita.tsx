/*
 * Looks up a company's CNPJ at the Receita and brings the answer into the form. The hook owns the
 * search state and discards answers for a number that is no longer current; the component shows
 * the status, a manual search button and the fields that differ. A successful answer is merged
 * into the form and also stored there as receita, which later serves to recognise the number and
 * compare fields. The parent calls the hook and passes its result to the component, and should
 * call mudarNumero whenever the number changes.
 */
import { Search } from 'lucide-react'
import { useRef, useState } from 'react'
import { cnpjValido, limparDocumento } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Botao } from '@/data/ui/pagina/Botao'
import {
  aplicarFicha,
  aplicarNovaFicha,
  avisoDaSituacao,
  type DiferencaDaFicha,
  diferencasDaFicha,
  type FormularioComReceita,
  resumoDaFicha,
} from './fichaNoFormulario'
import { consultarCnpj, type ResultadoDaConsultaCnpj } from './receita'

export type MudarFormulario<F> = (como: (form: F) => F) => void

/** A consulta do CNPJ do formulário; uma resposta que chega depois de o número mudar é deixada de lado. */
export function useConsultaNaReceita<F extends FormularioComReceita>(mudar: MudarFormulario<F>) {
  // Holds the digits of the search in progress in a ref, so that code resuming after the wait sees
  // the latest number.
  const ultimo = useRef('')
  const [buscando, setBuscando] = useState(false)
  const [resultado, setResultado] = useState<ResultadoDaConsultaCnpj | null>(null)

  async function consultar(texto: string) {
    const cnpj = limparDocumento(texto)
    ultimo.current = cnpj
    setBuscando(true)
    const resposta = await consultarCnpj(cnpj)
    // A stale answer leaves buscando alone: either mudarNumero has already cleared it, or a newer
    // search is still running and owns it.
    if (ultimo.current !== cnpj) return
    setBuscando(false)
    setResultado(resposta)
    // The previous record is passed to the merge before receita is replaced by the new one; the
    // update works on the current form, so edits made during the search are taken into account.
    if (resposta.tipo === 'achou')
      mudar(form => ({ ...aplicarNovaFicha(form, resposta.dados, form.receita), receita: resposta.dados }))
  }

  /** Um número completo se consulta sozinho; num cadastro que já existe, os dados dele só mudam a pedido. */
  function mudarNumero(cnpj: string, { receita }: F, jaExiste: boolean) {
    // Drops any search in progress along with its result. The number itself is not written to the
    // form here; that is left to the caller.
    ultimo.current = ''
    setBuscando(false)
    setResultado(null)
    // The comparison uses bare digits, so retyping the number of the record already held does not
    // search again.
    if (!jaExiste && cnpjValido(cnpj) && limparDocumento(cnpj) !== receita?.cnpj) void consultar(cnpj)
  }

  return { buscando, resultado, consultar, mudarNumero }
}

interface PropsDaConsulta<F> {
  form: F
  mudar: MudarFormulario<F>
  consulta: Pick<ReturnType<typeof useConsultaNaReceita>, 'buscando' | 'resultado' | 'consultar'>
}

export function ConsultaNaReceita<F extends FormularioComReceita>({ form, mudar, consulta }: PropsDaConsulta<F>) {
  const { buscando, resultado, consultar } = consulta
  // A record is shown just while it belongs to the number in the form; once the number differs,
  // its summary, warning and differences disappear together.
  const ficha = form.receita?.cnpj === limparDocumento(form.cnpj) ? form.receita : null
  const situacao = ficha && avisoDaSituacao(ficha)
  // Só logo depois da consulta: o que a pessoa já decidiu deixar diferente não volta a ser perguntado.
  const diferencas = ficha && resultado?.tipo === 'achou' ? diferencasDaFicha(form, ficha) : []

  // The status line has an order of precedence: a running search, then the summary of the matching
  // record, then the message for the last result.
  return (
    <div className="flex min-w-0 flex-col gap-3 rounded-lg border border-slate-200 bg-slate-50 p-3">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <p role="status" className="min-w-0 flex-1 basis-56 text-sm text-slate-700">
          {buscando ? 'Consultando a Receita…' : ficha ? resumoDaFicha(ficha).join(' · ') : recadoDaConsulta(resultado)}
        </p>
        <Botao
          variante="escritorio"
          icone={<Search aria-hidden size={14} />}
          disabled={buscando || !cnpjValido(form.cnpj)}
          onClick={() => void consultar(form.cnpj)}
        >
          Buscar na Receita
        </Botao>
      </div>
      {situacao && <Aviso gravidade={situacao.grave ? 'impede' : 'atencao'}>{situacao.texto}</Aviso>}
      {ficha && diferencas.length > 0 && (
        <div>
          <p className="text-sm font-medium text-slate-900">Na Receita está diferente</p>
          <ul className="divide-y divide-slate-200">
            {diferencas.map(diferenca => (
              <LinhaDaDiferenca
                key={diferenca.campo}
                diferenca={diferenca}
                aoUsar={() => mudar(atual => aplicarFicha(atual, ficha, [diferenca.campo]))}
              />
            ))}
          </ul>
        </div>
      )}
    </div>
  )
}

/**
 * Used when there is no matching record to summarise. The default covers both no search yet and a
 * result that was found but no longer matches the form.
 */
function recadoDaConsulta(resultado: ResultadoDaConsultaCnpj | null): string {
  switch (resultado?.tipo) {
    case 'nao-existe':
      return 'A Receita não conhece este CNPJ. Confira os números.'
    case 'falhou':
      return `Não deu para consultar a Receita: ${resultado.motivo}. Preencha à mão ou tente de novo.`
    default:
      return 'Com o CNPJ completo, o nome, o endereço e os contatos vêm da Receita.'
  }
}

/**
 * Accepting a line applies that one field from the record and leaves the other differences for the
 * person to decide.
 */
const LinhaDaDiferenca = ({ diferenca, aoUsar }: { diferenca: DiferencaDaFicha; aoUsar: () => void }) => (
  <li className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1 py-2 text-sm">
    <span className="min-w-0 flex-1 basis-56 break-words">
      <span className="text-slate-600">{diferenca.rotulo}: </span>
      {diferenca.novo}
    </span>
    <Botao variante="escritorio" aria-label={`Usar este: ${diferenca.rotulo}`} onClick={aoUsar}>
      Usar este
    </Botao>
  </li>
)
