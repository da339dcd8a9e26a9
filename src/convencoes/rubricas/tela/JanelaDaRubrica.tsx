/*
 * Opens one rubrica so that a person can say how it reaches the payslip: as the code of a verba
 * the payroll calculates, or as something launched by hand. The form starts from the rubrica's
 * data and its current release, and the chosen `jeito` decides which half of the window appears
 * and which permission saving needs. `CampoDaVerba` handles the first path and `CamposDoCalculo`
 * the second. Writing is left to `useGravacaoDaRubrica`, which receives the same form and closes
 * the window through `aoFechar`.
 */
import type { ReactNode } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { ehVerbaDaFolha } from '@/folha/verbas'
import { usoDaRubrica } from '../frasesDasRubricas'
import { liberacaoDaRubrica } from '../liberarRubrica'
import { mudancasDeIncidencia } from '../ligacoes/sugerirLigacoes'
import { type RubricaDaEmpresa, rotuloDaRubrica, rubricaDaVerba } from '../rubricaDaEmpresa'
import { classeDeLancamento } from '../rubricasLancaveis'
import { RUBRICA_PADRAO_DA_VERBA, RUBRICAS_PADRAO } from '../rubricasPadrao'
import { CamposDoCalculo } from './CamposDoCalculo'
import { abrirFormulario, type FormularioDaRubrica } from './formulario'
import { fraseDaMudancaDeIncidencia } from './LinhaDaVerba'
import { useGravacaoDaRubrica } from './useGravacaoDaRubrica'
import type { RubricasNaTela } from './useRubricasDaEmpresa'

/**
 * The value `ponto` is the odd one out: it ties the rubrica to a verba, while the others describe
 * a launch and share the calculation fields.
 */
const JEITOS = [
  { valor: 'ponto', titulo: 'Verba do sistema', ajuda: 'A folha calcula; a rubrica dá o código.' },
  { valor: 'horas', titulo: 'Por horas', ajuda: 'Horas vezes o valor da hora, com ou sem adicional.' },
  { valor: 'dias', titulo: 'Por dias', ajuda: 'Dias vezes 1/30 do salário, ou um valor por dia.' },
  { valor: 'percentual', titulo: 'Percentual', ajuda: 'Uma parte do salário do mês.' },
  { valor: 'informado', titulo: 'Valor informado', ajuda: 'Digitado a cada lançamento.' },
  { valor: 'fixo', titulo: 'Valor fixo', ajuda: 'O mesmo todo mês, até alguém encerrar.' },
] as const

interface Props {
  linha: RubricaDaEmpresa
  rubricas: RubricasNaTela
}

interface PropsDaVerba extends Props {
  verba: string
  erro?: ReactNode
  mudar: (verba: string) => void
}

/**
 * Shows which rubrica the verba goes out with today and warns when moving it to this one changes
 * an incidence.
 */
function CampoDaVerba({ linha, rubricas, verba, erro, mudar }: PropsDaVerba) {
  const deHoje = rubricaDaVerba(rubricas.linhas, verba)
  // The check comes first because the form may still have no verba chosen, and the default table
  // is indexed by it. When the company has no rubrica of its own for the verba, the comparison is
  // made against the system's default.
  const muda = ehVerbaDaFolha(verba)
    ? mudancasDeIncidencia(deHoje?.dados ?? RUBRICA_PADRAO_DA_VERBA[verba], linha.dados)
    : []
  // Only verbas of the same type as the rubrica are offered, so a discount can't be picked for an
  // earning.
  return (
    <>
      <CampoForm label="Qual verba" required error={erro} hint={deHoje && `Hoje sai como ${rotuloDaRubrica(deHoje)}.`}>
        <Selecao
          value={verba}
          ordenar
          aoEscolher={mudar}
          vazio="Escolha…"
          opcoes={RUBRICAS_PADRAO.filter(({ tpRubr }) => tpRubr === linha.dados.tpRubr).map(({ verba, dscRubr }) => ({
            id: verba,
            nome: dscRubr,
          }))}
        />
      </CampoForm>
      {muda.length > 0 && <Aviso>{fraseDaMudancaDeIncidencia(muda)}</Aviso>}
    </>
  )
}

export function JanelaDaRubrica({ linha, rubricas, aoFechar }: Props & { aoFechar: () => void }) {
  const { dp, podeLigar, podeLiberar } = rubricas
  // Undefined or empty when the rubrica isn't released. That also hides "Parar de usar", which
  // makes sense only for a released one.
  const liberada = liberacaoDaRubrica(dp.config.rubricasLancaveis, linha)
  const { form, mudar: trocar } = useRascunho(() => abrirFormulario(linha.dados, liberada))
  const { salvando, erros, salvar, pararDeUsar } = useGravacaoDaRubrica(form, linha, rubricas, aoFechar)
  // The fields send just what changed, and this lays it over the current form so that the other
  // answers survive.
  const mudar = (mudanca: Partial<FormularioDaRubrica>) => trocar({ ...form, ...mudanca })
  const classe = classeDeLancamento(linha.dados)
  // Tying to a verba asks for `podeLigar`, and also for `podeLiberar` if the rubrica is released
  // today: someone who can only link may save an unreleased rubrica, but not a released one. The
  // other ways ask for `podeLiberar` and for data that allows launching.
  const podeSalvar = form.jeito === 'ponto' ? podeLigar && (podeLiberar || !liberada) : podeLiberar && classe.lancavel

  // A deactivated rubrica can't be saved, whatever the permissions, but its release can still be
  // withdrawn with the footer button. When the data doesn't allow launching, the calculation
  // fields give way to the reason and how to solve it.
  return (
    <Janela
      open
      aoFechar={aoFechar}
      title={rotuloDaRubrica(linha)}
      subtitulo={usoDaRubrica(linha, dp.config.rubricasLancaveis).frase}
      footer={
        liberada &&
        podeLiberar && (
          <Botao variante="secundario" disabled={salvando} onClick={pararDeUsar}>
            Parar de usar
          </Botao>
        )
      }
      principal={{
        rotulo: 'Salvar',
        gravando: salvando,
        disabled: !podeSalvar || !!linha.desativada,
        aoClicar: salvar,
      }}
    >
      <div className="flex flex-col gap-4">
        {linha.desativada && <Aviso>Está desativada: {linha.desativada.motivo}</Aviso>}
        <CartoesDeOpcao
          rotulo="Como vai ao contracheque"
          valor={form.jeito}
          opcoes={JEITOS}
          aoMudar={jeito => mudar({ jeito })}
        />
        {form.jeito === 'ponto' ? (
          <CampoDaVerba
            linha={linha}
            rubricas={rubricas}
            verba={form.verba}
            erro={erros.verba}
            mudar={verba => mudar({ verba })}
          />
        ) : classe.lancavel ? (
          <>
            <p className="text-sm text-slate-600">{classe.comoEntra}</p>
            <CamposDoCalculo form={form} erros={erros} mudar={mudar} dp={dp.config} />
          </>
        ) : (
          <Aviso gravidade="impede">
            {classe.motivo} {classe.comoResolver}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
