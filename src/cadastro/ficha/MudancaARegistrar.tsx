/*
 * Shows what an edit changes in a person's contract or benefits and asks from when it holds.
 * Differences in `mudancaDoContrato` ask for a motive and dates, or a mark that it was a typing
 * error; the changes in `desdeQuando` ask only for a start date. Both paths share the same box
 * and, when the date falls in a past month, a note on months already closed or paid in another
 * system. The answers live in the ficha's own state, so these components hold none.
 */
import type { ReactNode } from 'react'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { type Dia, ehDiaIso, mesAnterior, mesesEntre } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useColecaoConferida, useDoc } from '@/data/leituras/ganchos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { DesdeQuando } from '@/data/ui/formulario/DesdeQuando'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { riscoComNome } from '@/escalas/postos/riscoDoPosto'
import {
  aumentoPagoNoutroSistema,
  avisoDosMesesPagosNoutroSistema,
  totalDoAumento,
} from '@/folha/fechamento/aumentoPagoNoutroSistema'
import { mesesPagosNoutroSistema } from '@/folha/fechamento/mesesDaFolha'
import { MAXIMO_LETRAS_DO_MOTIVO } from '../contrato/registrarMudanca'
import { MOTIVOS_DA_MUDANCA, ROTULOS_DO_CONTRATO, rotuloDoValorDoContrato } from '../contrato/termos'
import type { Funcionario } from '../tipos'
import { DatasDaMudanca } from './DatasDaMudanca'
import { DeEPara } from './DeEPara'
import { avisoDoAcertoPorFazer, oQueValia } from './mudancasComPassado'
import type { PropsDaAba } from './tipos'
import type { DesdeQuandoDaParte } from './useDesdeQuandoDaFicha'

interface PropsDaNota extends PropsDaAba {
  desde: string | null
  /** As mudanças com o salário novo; ausentes enquanto não se sabe quanto ele dá a mais. */
  mudancas?: Funcionario['vigenciasContratuais'] | null
}

/**
 * Splits the past months since the change into those paid in another system and the rest, because
 * each group gets its own note. Both notes can appear together: with three past months, one of
 * them paid elsewhere, the first note covers the other two and the second covers that one.
 */
function NotaDosMesesPagos({ ficha, desde, mudancas }: PropsDaNota & { desde: Dia }) {
  const { guardada, lotacaoGuardada, parametros } = ficha
  const postoId = lotacaoGuardada?.postoId
  const fechados = useColecaoConferida('meses_fechados')
  const risco = useDoc('postos_risco', postoId)
  const baseLegal = useFonteDaBase()
  const { carregando, erro } = estadoDasLeituras(fechados, risco)
  // Until the reads finish the split is unknown, and a note could name the wrong months.
  if (carregando || !guardada) return null
  if (erro) return <ErroComTentar mensagem={`Não consegui ler que meses já se pagaram. ${erro}`} />

  const pagoNoutroSistema = mesesPagosNoutroSistema(fechados.data)
  // Takes the later of the start date and the admission, since no month before the admission can
  // be owed. ISO days sort as text in date order, and a missing admission becomes '', which sorts
  // first: '2024-01-10' with admission '2024-03-01' gives '2024-03'.
  const desdeQueMes = [desde, guardada.admissao ?? ''].sort()[1]!.slice(0, 7)
  // Ends at the month before the current one, so the current month never counts as past.
  const passados = mesesEntre(desdeQueMes, mesAnterior(hoje().slice(0, 7)))
  const deFora = passados.filter(mes => pagoNoutroSistema(guardada, mes))
  const riscoNoDia = () => riscoComNome(postoId, risco.data)
  const fontes = { pagoNoutroSistema, ajustes: parametros, riscoNoDia, baseLegal, hoje: hoje() }
  // A copy of the ficha as it would stand with the new list, used only for the comparison; nothing
  // is written here.
  const fica = mudancas && { ...guardada, vigenciasContratuais: mudancas }
  // Undefined and zero mean different things below. Undefined is an amount not yet known, and the
  // note still appears; zero means nothing is owed, and the note is hidden.
  const centavos = fica ? totalDoAumento(aumentoPagoNoutroSistema(guardada, fica, desde, fontes)) : undefined
  return (
    <>
      {deFora.length < passados.length && (
        <NotaDoFormulario>
          Um mês já fechado não muda: a diferença dele aparece na Prévia da Folha, em “Diferenças do mês fechado”.
        </NotaDoFormulario>
      )}
      {deFora.length > 0 && centavos !== 0 && (
        <NotaDoFormulario>{avisoDosMesesPagosNoutroSistema(deFora, centavos)}</NotaDoFormulario>
      )}
    </>
  )
}

/**
 * `ehDiaIso` filters out null and unfinished dates before the text is cut. Months are compared,
 * not days: if today is 2024-06-01, then 2024-05-31 shows the note and 2024-06-01 does not.
 * Keeping this check outside `NotaDosMesesPagos` also means its reads start only when there is a
 * past month to explain.
 */
const NotaDoMesFechado = ({ desde, ...resto }: PropsDaNota) =>
  ehDiaIso(desde) && desde.slice(0, 7) < hoje().slice(0, 7) && <NotaDosMesesPagos desde={desde} {...resto} />

function MotivoEDatas({ ficha }: PropsDaAba) {
  const { mudancaDoContrato: mudanca } = ficha
  const { conferir, respostas, responder, aceitaEfeitoRetroativo } = mudanca
  // The retroactive date wins when it is accepted and filled, because the difference is owed from
  // then; an empty one falls back to the start date.
  const desde = (aceitaEfeitoRetroativo && respostas.dtEf) || respostas.aPartirDe
  // While the answers do not pass the check, the note receives null and appears without an amount.
  const registrada = conferir()
  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Motivo da mudança" required>
          <Selecao
            value={respostas.motivo}
            aoEscolher={motivo => responder({ motivo })}
            vazio="Selecione…"
            opcoes={MOTIVOS_DA_MUDANCA}
          />
        </CampoForm>
        <CampoForm label="Detalhe do motivo" required={respostas.motivo === 'outro'}>
          <CampoTexto
            value={respostas.motivoTexto}
            maxLength={MAXIMO_LETRAS_DO_MOTIVO}
            aoMudar={motivoTexto => responder({ motivoTexto })}
          />
        </CampoForm>
        <DatasDaMudanca datas={respostas} comEfeitoRetroativo={aceitaEfeitoRetroativo} mudar={responder} />
      </GradeDoFormulario>
      <NotaDoMesFechado ficha={ficha} desde={desde} mudancas={registrada.ok ? registrada.lista : null} />
    </>
  )
}

/**
 * Marking the change as a correction removes the motive and the dates, since the contract itself
 * did not change. The error is printed only if the explanation does not already contain the same
 * sentence, which avoids showing it twice.
 */
function SalarioCargoOuJornada({ ficha }: PropsDaAba) {
  const { mudancaDoContrato: mudanca, erros } = ficha
  const { respostas, responder, explicacaoDaCorrecao } = mudanca
  return (
    <>
      {!respostas.correcao && <MotivoEDatas ficha={ficha} />}
      <LinhaDeMarcar
        checked={respostas.correcao}
        aoMudar={correcao => responder({ correcao })}
        detalhe="O valor estava errado na ficha; o contrato não mudou."
      >
        É correção de erro de digitação
      </LinhaDeMarcar>
      {explicacaoDaCorrecao.map(frase => (
        <NotaDoFormulario key={frase}>{frase}</NotaDoFormulario>
      ))}
      {erros.mudancaDoContrato && !explicacaoDaCorrecao.includes(erros.mudancaDoContrato) && (
        <p className="text-sm text-red-700">{erros.mudancaDoContrato}</p>
      )}
    </>
  )
}

/**
 * Serves contract and benefits alike. `every` on an empty list would be true, but both callers
 * come here only with at least one change. One change that is not by month is enough to turn
 * `porMes` off.
 */
function DesdeQuandoMudou({
  ficha,
  mudancas,
  resposta,
  responder,
  error,
}: PropsDaAba & DesdeQuandoDaParte & { error?: string }) {
  return (
    <>
      <DesdeQuando
        valor={resposta}
        aoMudar={responder}
        valia={oQueValia(mudancas)}
        porMes={mudancas.every(({ porMes }) => porMes)}
        error={error}
      />
      <NotaDoMesFechado ficha={ficha} desde={resposta} />
    </>
  )
}

interface PropsDaCaixa {
  id: string
  titulo: string
  /**
   * `campo` is the React key of each row, so it must not repeat within a box.
   */
  linhas: readonly Record<'campo' | 'rotulo' | 'de' | 'para', string>[]
  comErro: boolean
  children: ReactNode
}

/**
 * The data attribute is present, though empty, only when there is an error; undefined makes React
 * leave it out.
 */
const CaixaDaMudanca = ({ id, titulo, linhas, comErro, children }: PropsDaCaixa) => (
  <div data-erro-no-campo={comErro ? '' : undefined} className="rounded-lg border border-amber-300 bg-amber-50 p-4">
    <SecaoDoFormulario id={id} titulo={titulo}>
      <p>
        {linhas.map(({ campo, ...textos }) => (
          <DeEPara key={campo} {...textos} />
        ))}
      </p>
      {children}
    </SecaoDoFormulario>
  </div>
)

/**
 * Fields edited further down the form than the payment. A change made only of these moves the box
 * to the lower position.
 */
const DEPOIS_DO_PAGAMENTO: ReadonlySet<string> = new Set([
  'descontosRecorrentes',
  'insalubridadePct',
  'adicionalPericulosidade',
  'opcaoAdicional',
])

interface PropsDaMudanca extends PropsDaAba {
  /** Os descontos e os adicionais vêm depois do pagamento: só com eles, a pergunta fica logo abaixo. */
  depoisDosAdicionais?: true
}

/** Aparece quando o formulário troca o que o contrato de alguém já dizia. */
export function MudancaARegistrar({ ficha, depoisDosAdicionais }: PropsDaMudanca) {
  const { mudancaDoContrato, desdeQuando, erros } = ficha
  const { diferencas } = mudancaDoContrato
  const { mudancas, resposta } = desdeQuando.contrato
  const acerto = avisoDoAcertoPorFazer(mudancas, resposta)
  if (!diferencas.length && !mudancas.length) return null
  // True only when there are no dated differences and each change belongs to the set above.
  // Changing just 'insalubridadePct' gives true; changing the salary as well adds a difference and
  // gives false.
  const soDepois = !diferencas.length && mudancas.every(({ campo }) => DEPOIS_DO_PAGAMENTO.has(campo))
  // With and without `depoisDosAdicionais` the answers are opposite, so of two placements for the
  // same ficha only one shows the box.
  if (soDepois !== !!depoisDosAdicionais) return null
  const datadas = diferencas.map(({ campo, de, para }) => ({
    campo,
    rotulo: ROTULOS_DO_CONTRATO[campo],
    de: rotuloDoValorDoContrato(campo, de),
    para: rotuloDoValorDoContrato(campo, para),
  }))
  // The box lists the rows of both kinds, but a single set of questions: when there are dated
  // differences, their motive and dates are what is asked.
  return (
    <CaixaDaMudanca
      id="mudanca-do-contrato"
      titulo="Mudança de contrato"
      linhas={[...datadas, ...mudancas.flatMap(({ linhas }) => linhas)]}
      comErro={!!erros.mudancaDoContrato}
    >
      {diferencas.length ? (
        <SalarioCargoOuJornada ficha={ficha} />
      ) : (
        <DesdeQuandoMudou ficha={ficha} {...desdeQuando.contrato} error={erros.mudancaDoContrato} />
      )}
      {acerto && <NotaDoFormulario tom="atencao">{acerto}</NotaDoFormulario>}
    </CaixaDaMudanca>
  )
}

/** Aparece quando o formulário troca o que a pessoa já recebia. */
export function MudancaDosBeneficios({ ficha }: PropsDaAba) {
  const { desdeQuando, erros } = ficha
  const { mudancas } = desdeQuando.beneficios
  // With no benefit changed there is nothing to date, and the box stays out of the form.
  if (!mudancas.length) return null
  return (
    <CaixaDaMudanca
      id="mudanca-dos-beneficios"
      titulo="Mudança de benefícios"
      linhas={mudancas.flatMap(({ linhas }) => linhas)}
      comErro={!!erros.mudancaDosBeneficios}
    >
      <DesdeQuandoMudou ficha={ficha} {...desdeQuando.beneficios} error={erros.mudancaDosBeneficios} />
    </CaixaDaMudanca>
  )
}
