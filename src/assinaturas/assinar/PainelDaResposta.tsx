/*
 * Collects what the person declares below the document: the answer, its reason and wrong days, the
 * CPF, and the two boxes for having read and accepted. All of it lives in the draft held by the
 * parent; each control sends only the keys it changes. The choice of answer appears only when the
 * person has more than one available. The reading box stays disabled while a page that did not
 * appear still has to be opened as a file.
 */
import { diasDoMes } from '@/data/calendario/dias'
import { competenciaPorExtenso } from '@/data/calendario/textos'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCpf } from '@/data/texto/documento'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { DiaNoBotao } from '@/data/ui/mes/DiaNoBotao'
import { Cartao } from '@/data/ui/pagina/Cartao'
import type { VistaDeQuemAssina } from '../contratos'
import type { RespostaDoSignatario } from '../tipos'
import { LETRAS_DO_MOTIVO, pedeDescricao } from './montarResposta'
import { CaixaDeMarcar } from './pecas/CaixaDeMarcar'
import { naCor } from './pecas/cor'
import { type RascunhoDaResposta, respostasDeAcordo } from './rascunhoDaResposta'

/**
 * Partial because answers such as "assinou" have no card text; the reads use ?. and would leave
 * the title and help blank for one of those.
 */
const OPCOES: Partial<Record<RespostaDoSignatario, { titulo: string; ajuda: string }>> = {
  concordo: { titulo: 'Concordo', ajuda: 'Os horários estão certos.' },
  'concordo-com-ressalvas': { titulo: 'Concordo, com ressalvas', ajuda: 'Quase tudo certo: marque os dias errados.' },
  'nao-concordo': { titulo: 'Não concordo', ajuda: 'Diga o que está errado.' },
}

interface Props {
  vista: VistaDeQuemAssina
  rascunho: RascunhoDaResposta
  cor: string
  /**
   * Takes a partial draft, not a function of the previous one, so lists such as diasMarcados must
   * be sent complete.
   */
  aoMudar: (mudanca: Partial<RascunhoDaResposta>) => void
}

interface PropsDoPainel extends Props {
  /** Há uma página que não apareceu, e o arquivo dela ainda não se abriu. */
  faltaLer: boolean
}

/**
 * Changing the answer sends only resposta. The reason and the marked days stay in the draft, so
 * they are there again if the person goes back to the earlier answer.
 */
function EscolhaDaResposta({ vista, rascunho, cor, aoMudar }: Props) {
  const { resposta, motivo, diasMarcados } = rascunho
  // Can be missing; the grid of days is then not shown, even for an agreement with reservations.
  const { competencia } = vista.envelope
  // Toggles by building a new array: with ['a', 'b'], tapping a gives ['b'] and tapping c gives
  // ['a', 'b', 'c']. The order is that of the taps, not of the calendar.
  const alternar = (dia: string) =>
    aoMudar({
      diasMarcados: diasMarcados.includes(dia) ? diasMarcados.filter(um => um !== dia) : [...diasMarcados, dia],
    })
  return (
    <Cartao className="flex flex-col gap-3">
      <GrupoForm label="A sua resposta">
        <div className="flex flex-col gap-2">
          {respostasDeAcordo(vista.eu).map(uma => (
            <label
              key={uma}
              className="flex cursor-pointer items-start gap-3 rounded-lg border border-slate-300 p-3 has-checked:border-slate-900 has-checked:bg-slate-50"
            >
              <input
                type="radio"
                name="resposta"
                checked={uma === resposta}
                onChange={() => aoMudar({ resposta: uma })}
                className="mt-0.5 size-5 shrink-0 accent-slate-900"
              />
              <span>
                <span className="block font-semibold">{OPCOES[uma]?.titulo}</span>
                <span className="text-slate-700">{OPCOES[uma]?.ajuda}</span>
              </span>
            </label>
          ))}
        </div>
      </GrupoForm>
      {resposta === 'concordo-com-ressalvas' && competencia && (
        <GrupoForm label={`Os dias errados de ${competenciaPorExtenso(competencia)}`}>
          <div className="grid grid-cols-7 gap-1">
            {diasDoMes(competencia).map(dia => {
              // The draft is the only record of the marks, and the comparison is by the exact
              // string diasDoMes yields.
              const marcado = diasMarcados.includes(dia)
              return (
                <button
                  key={dia}
                  type="button"
                  aria-pressed={marcado}
                  onClick={() => alternar(dia)}
                  className={juntarClasses(
                    'h-11 rounded-md border font-semibold tabular-nums',
                    marcado ? 'border-transparent' : 'border-slate-300 bg-white',
                  )}
                  style={marcado ? naCor(cor) : undefined}
                >
                  <DiaNoBotao dia={dia} />
                </button>
              )
            })}
          </div>
        </GrupoForm>
      )}
      {resposta && pedeDescricao(resposta) && (
        <CampoForm label="O que está errado?">
          <CaixaDeTexto
            rows={4}
            value={motivo}
            aoMudar={texto => aoMudar({ motivo: texto.slice(0, LETRAS_DO_MOTIVO.maximo) })}
          />
        </CampoForm>
      )}
    </Cartao>
  )
}

/** O que se responde e se aceita, por baixo do documento. */
export function PainelDaResposta(props: PropsDoPainel) {
  // The CPF is reformatted at each keystroke and cut at 14 characters, the length of 11 digits
  // plus two dots and a dash. The reason is likewise cut at its maximum while typing, so neither
  // can grow past its limit in the draft.
  const { vista, rascunho, aoMudar, faltaLer } = props
  // The wording of the reading and acceptance boxes comes with the vista, not from this component.
  const { eu, textos } = vista
  return (
    <>
      {respostasDeAcordo(eu).length > 1 && <EscolhaDaResposta {...props} />}
      {eu.pedeCpf && (
        <Cartao>
          <CampoForm label="O seu CPF" hint="Tem de ser o mesmo do cadastro.">
            <CampoTexto
              inputMode="numeric"
              autoComplete="off"
              placeholder="000.000.000-00"
              value={rascunho.cpf}
              aoMudar={texto => aoMudar({ cpf: formatarCpf(texto).slice(0, 14) })}
              className="text-lg! tabular-nums"
            />
          </CampoForm>
        </Cartao>
      )}
      <CaixaDeMarcar marcada={rascunho.leu} desligada={faltaLer} aoMudar={leu => aoMudar({ leu })}>
        {textos.leitura}
        {faltaLer && (
          <span className="block text-slate-700">Antes, abra o arquivo: uma página dele não apareceu aqui.</span>
        )}
      </CaixaDeMarcar>
      <CaixaDeMarcar marcada={rascunho.aceitou} aoMudar={aceitou => aoMudar({ aceitou })}>
        {textos.termos}
      </CaixaDeMarcar>
    </>
  )
}
