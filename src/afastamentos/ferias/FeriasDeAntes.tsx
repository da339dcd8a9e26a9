/*
 * Records from which work year a person still had holidays to take on arriving in this system, and
 * shows that answer on their page. The form turns the typed date and days into the pair of fields
 * kept on the person's record, and saves nothing while feriasEmAberto gives no result. The section
 * around it chooses between that form, a one-line summary and nothing at all, from the same
 * record, the holidays already entered and the permission to change them.
 */
import { useState } from 'react'
import { feriasVencidas, periodoAquisitivo } from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { hoje } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { pluralizar } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { CartaoTitulo } from '@/data/ui/pagina/Cartao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import type { Ferias } from '../tipos'
import { feriasDeAntesDoSistema, feriasEmAberto, UM_ANO_DE_FERIAS } from './deAntesDoSistema'

interface PropsDaPergunta {
  pessoa: Funcionario
  aoGuardar?: () => void
  aoCancelar?: () => void
}

/** O que só quem tem os papéis de antes sabe: de que ano de trabalho ainda há férias por tirar. */
export function PerguntaDasFeriasDeAntes({ pessoa, aoGuardar, aoCancelar }: PropsDaPergunta) {
  const { feriasEmAbertoDesde, diasDeFeriasEmAberto } = pessoa
  const { gravar, gravando } = useGravacao()
  const [desde, setDesde] = useState(feriasEmAbertoDesde ?? '')
  // A full year's balance is shown as blank, just like a missing one, because a blank field means
  // the whole year.
  const [dias, setDias] = useState(
    diasDeFeriasEmAberto && diasDeFeriasEmAberto < UM_ANO_DE_FERIAS ? String(diasDeFeriasEmAberto) : '',
  )
  // Worked out again on each render from what is typed; blank days go as null, which keeps "not
  // said" apart from a typed zero.
  const dito = feriasEmAberto(pessoa, { desde, dias: dias ? Number(dias) : null }, hoje())
  // The days already taken are the rest of the year's allowance: with 12 still open, the hint
  // shows the allowance less 12.
  const tirados = dito ? UM_ANO_DE_FERIAS - dito.diasDeFeriasEmAberto : 0
  // An unusable date shows up as a missing dito, while too many days are checked on the raw text,
  // whatever feriasEmAberto made of them.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    desde: !dito && 'Diga um dia deste contrato que já tenha chegado.',
    dias: Number(dias) > UM_ANO_DE_FERIAS && `Um ano de trabalho dá até ${UM_ANO_DE_FERIAS} dias.`,
  }))
  // Someone with no recorded clock start is treated as arriving today. The empty list below keeps
  // holiday records out of the sum, so the current work year follows from admission and arrival
  // alone.
  const chegada = pontoDesdeDaPessoa(pessoa) ?? hoje()
  const { aquisitivoEmCursoDe } = feriasVencidas(pessoa.admissao, chegada, [])

  async function guardar() {
    // The second test also lets the compiler know that dito exists when it is spread into the
    // record below.
    if (cobrarErros() || !dito) return
    const gravada = await gravar(async () => {
      // The person goes in twice, as they were and as they become, with dito's fields laid over
      // the copy.
      await gravarEdicao('funcionarios', pessoa.id, pessoa, { ...pessoa, ...dito })
      return 'Férias de antes guardadas.'
    }, 'guardar as férias de antes')
    // Skipped when gravar gives nothing back, so after a failed save the form stays open with what
    // was typed.
    if (gravada) aoGuardar?.()
  }

  return (
    <form
      className="flex flex-col gap-4"
      onSubmit={evento => {
        // Keeps the browser from submitting the form itself and reloading the page.
        evento.preventDefault()
        void guardar()
      }}
    >
      <p className="text-sm text-slate-600">
        {pessoa.nome} está neste sistema desde {diaBr(chegada)}. Diga o começo do primeiro ano de trabalho de que ainda
        havia férias por tirar nesse dia; de quem as tirou todas, o do ano que então corria
        {aquisitivoEmCursoDe && ` (${diaBr(aquisitivoEmCursoDe)})`}.
      </p>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Férias em aberto desde" required error={erros.desde}>
          <CampoData value={desde} aoMudar={setDesde} />
        </CampoForm>
        <CampoForm
          label="Dias de férias em aberto"
          error={erros.dias}
          hint={
            tirados > 0 ? `${pluralizar(tirados, 'já tirado', 'já tirados')} desse ano` : 'desse ano; em branco, todos'
          }
        >
          <CampoTexto
            inputMode="numeric"
            value={dias}
            aoMudar={texto => setDias(texto.replace(/\D/g, '').slice(0, 2))}
          />
        </CampoForm>
      </GradeDoFormulario>
      <div className="flex flex-wrap justify-end gap-2">
        {aoCancelar && (
          <Botao variante="secundario" disabled={gravando} onClick={aoCancelar}>
            Cancelar
          </Botao>
        )}
        <Botao type="submit" disabled={gravando}>
          Guardar
        </Botao>
      </div>
    </form>
  )
}

interface PropsDaSecao {
  pessoa: Funcionario
  registros: readonly Ferias[]
  podeMudar: boolean
}

/** Só de quem já tinha um ano de trabalho quando veio para este sistema. */
export function FeriasDeAntes({ pessoa, registros, podeMudar }: PropsDaSecao) {
  const [mudando, setMudando] = useState(false)
  const { admissao, feriasEmAbertoDesde: desde, diasDeFeriasEmAberto: dias } = pessoa
  const ninguemDisse = feriasDeAntesDoSistema(pessoa, registros).semResposta.length > 0
  const primeiroAno = periodoAquisitivo(admissao, 0)
  // Hidden when there is no answer and the first work year had not ended before arrival. If that
  // year ended on 2024-01-09, an arrival on 2024-03-01 shows the section and one on 2023-06-01
  // hides it; without an arrival date the comparison with '' fails and it stays hidden.
  if (!desde && !(primeiroAno && primeiroAno.fimISO < (pontoDesdeDaPessoa(pessoa) ?? ''))) return null
  // While nobody has answered, the form opens by itself and offers no cancel button, since
  // clearing mudando would not close it; after an answer it opens through Corrigir.
  const aberta = podeMudar && (mudando || ninguemDisse)
  const doAno = dias && dias < UM_ANO_DE_FERIAS ? `, com ${pluralizar(dias, 'dia', 'dias')} desse ano` : ''
  return (
    <SecaoDaPagina>
      <CartaoTitulo
        acoes={
          podeMudar &&
          !aberta && (
            <Botao variante="escritorio" onClick={() => setMudando(true)}>
              Corrigir
            </Botao>
          )
        }
      >
        Férias de antes deste sistema
      </CartaoTitulo>
      {aberta ? (
        <PerguntaDasFeriasDeAntes
          pessoa={pessoa}
          aoGuardar={() => setMudando(false)}
          {...(mudando && { aoCancelar: () => setMudando(false) })}
        />
      ) : (
        <p className="text-sm text-slate-600 tabular-nums">
          {desde
            ? `Em aberto desde ${diaBr(desde)}${doAno}.`
            : ninguemDisse
              ? 'Ninguém disse que férias a pessoa já tirou.'
              : 'Estão lançadas acima.'}
        </p>
      )}
    </SecaoDaPagina>
  )
}
