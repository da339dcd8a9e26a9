/*
 * Shows one payroll verba with the code it uses today, a list of rubricas to choose from, and the
 * effect of the current choice. `LinhaDaVerba` draws the row and reports the choice through
 * `escolher`, keeping no state, and `Consequencia` puts that choice, or the present situation when
 * there is none, into words. The exported phrase about incidence is shared with the rubrica's
 * window, so both warn in the same terms.
 */
import type { ReactNode } from 'react'
import { corDoTexto, type Tom } from '@/data/ui/avisos/Selo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { Botao } from '@/data/ui/pagina/Botao'
import { codigoAVoltar, MANTER, ordenarCandidatas } from '../ligacoes/escolhas'
import {
  type Candidata,
  type RubricaCitada,
  type SugestaoDeLigacao,
  TIPOS_DE_MOTIVO,
} from '../ligacoes/sugerirLigacoes'
import { codigoENome, type SituacaoNoGoverno } from '../rubricaDaEmpresa'

/**
 * Situations missing from this map are worded as not yet sent to the government.
 */
const NO_GOVERNO: Partial<Record<SituacaoNoGoverno, string>> = {
  aceita: 'aceita pelo governo',
  alterada_depois: 'aceita (alterada depois)',
  enviada: 'enviada, esperando o governo',
  rejeitada: 'recusada pelo governo',
}

const comASituacao = (rubrica: RubricaCitada) =>
  `${codigoENome(rubrica)} · ${NO_GOVERNO[rubrica.noGoverno] ?? 'ainda não foi ao governo'}`

const rotuloDaOpcao = (candidata: Candidata) =>
  codigoENome(candidata) +
  (candidata.mudaIncidencia.length ? ' (muda incidência)' : '') +
  (candidata.noGoverno === 'aceita' ? '' : ' (ainda não foi ao governo)')

export const fraseDaMudancaDeIncidencia = (mudancas: readonly string[]): string =>
  `Muda a incidência desta verba: ${mudancas.join(' · ')}. Confira com o contador.`

const Nota = ({ tom = 'neutro', children }: { tom?: Tom; children: ReactNode }) => (
  <p className={`text-xs ${corDoTexto[tom]}`}>{children}</p>
)

interface Props {
  sugestao: SugestaoDeLigacao
  mantida: boolean
  ligadaPeloSistema: boolean
  /**
   * Empty means leaving things as they are. Otherwise it is the code of a candidate, the `MANTER`
   * mark, or the system's code to go back to.
   */
  escolha: string
  /** Nada, para quem só vê. */
  escolher?: (codigo: string) => void
  /** Só na lista das verbas sem rubrica. */
  criar?: () => void
}

/**
 * The order of the tests matters: a choice just made speaks before the saved situation, so the
 * person reads what will happen, not what is already true.
 */
function Consequencia({ sugestao, mantida, ligadaPeloSistema, escolha, criar }: Props) {
  const { rotulo, atual, candidatas, motivo, tipoDoMotivo } = sugestao
  // Looked up among the candidates, so `MANTER` and the system's code find nothing and fall to the
  // tests below.
  const escolhida = candidatas.find(({ codigo }) => codigo === escolha)
  if (escolhida)
    return (
      <>
        <Nota tom={escolhida.noGoverno === 'aceita' ? 'ok' : 'atencao'}>Passa a: {comASituacao(escolhida)}</Nota>
        <Nota>
          No contracheque: <b>{escolhida.codigo}</b> {rotulo}
        </Nota>
        {escolhida.mudaIncidencia.length > 0 && (
          <Nota tom="atencao">{fraseDaMudancaDeIncidencia(escolhida.mudaIncidencia)}</Nota>
        )}
      </>
    )
  if (escolha === MANTER)
    return (
      <Nota>
        A verba continua com {atual.codigo}; a decisão fica registrada com o seu nome e o aviso deixa de contar esta
        verba.
      </Nota>
    )
  // With candidates and `MANTER` already handled, what remains is the return to the system's code.
  // A value from outside the list would also end up here, so the caller must pass only valid
  // choices.
  if (escolha) return <Nota>Deixa de sair com {atual.codigo} e volta ao código do sistema.</Nota>
  // Comes before `mantida`, so a link made by the system isn't described as a person's decision.
  if (ligadaPeloSistema) return <Nota tom="ok">Ligada pelo sistema: bate 100%.</Nota>
  if (mantida) return <Nota>Mantida com {atual.codigo} por decisão. Para mudar, escolha outra rubrica na lista.</Nota>
  // No reason type means that nothing stood in the way of the suggestion, hence the 100%.
  if (!tipoDoMotivo) return <Nota tom="ok">Bate 100% com a {sugestao.sugerida}.</Nota>
  // The specific reason wins over the general text of its type. The tone is softer when a rubrica
  // can be created, because then there is a way out right below.
  return <Nota tom={criar ? 'neutro' : 'atencao'}>{motivo ?? TIPOS_DE_MOTIVO[tipoDoMotivo]}</Nota>
}

export function LinhaDaVerba(props: Props) {
  const { sugestao, mantida, escolha, escolher, criar } = props
  const { rotulo, atual, candidatas, sugerida } = sugestao
  // Empty when there is no system code to go back to, and then that option isn't offered.
  const doSistema = codigoAVoltar(sugestao)
  // The list disappears only when there is nothing to decide: no candidates, already kept by
  // decision and no system code to return to. `MANTER` is offered just when there is no
  // suggestion. The button to create a rubrica needs permission to choose and goes away once
  // another rubrica is picked, since the two paths exclude each other.
  return (
    <li aria-label={rotulo} className="grid gap-x-6 gap-y-2 px-4 py-3 md:grid-cols-2">
      <div className="min-w-0">
        <p className="text-sm font-medium text-slate-900">{rotulo}</p>
        <Nota>Hoje: {comASituacao(atual)}</Nota>
      </div>
      <div className="flex min-w-0 flex-col gap-1">
        {(candidatas.length > 0 || !mantida || doSistema) && (
          <Selecao
            aria-label={`Rubrica para ${rotulo}`}
            disabled={!escolher}
            value={escolha}
            aoEscolher={valor => escolher?.(valor)}
          >
            <option value="">{`Deixar como está (${atual.codigo})`}</option>
            {!sugerida && <option value={MANTER}>{`Manter ${atual.codigo} — decidido (o aviso some)`}</option>}
            {ordenarCandidatas(candidatas, sugerida).map(candidata => (
              <option key={candidata.codigo} value={candidata.codigo}>
                {rotuloDaOpcao(candidata)}
              </option>
            ))}
            {doSistema && <option value={doSistema}>{`Voltar ao código do sistema (${doSistema})`}</option>}
          </Selecao>
        )}
        <Consequencia {...props} />
        {criar && escolher && (!escolha || escolha === MANTER) && (
          <Botao variante="secundario" className="self-start" onClick={criar}>
            Criar rubrica com código próprio
          </Botao>
        )}
      </div>
    </li>
  )
}
