/*
 * Edits where and when the employee works: post, shift type, hours, breaks, tolerances and days
 * off. Most fields write to the lotação through `mudarLotacao`, while the automatic lunch belongs
 * to the employee form and goes through `mudar`. Each change is reflected in `ficha.conferencia`,
 * whose result is shown under the fields, preceded by a one-click alternative when the schedule is
 * blocked and another one fits. Type and lunch choices decide which further fields appear.
 */
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { ALMOCO_AUTOMATICO_MIN } from '@/escalas/batidas/turnosDeBatidas'
import { tipoDeDistribuicao } from '@/escalas/jornada/escala'
import { ConferenciaDaLotacao } from '@/escalas/lotar/ConferenciaDaLotacao'
import { CampoDasFolgas, CampoDoTipo, EscolhaDoTurno } from '@/escalas/lotar/campos'
import { escalaQueCabe } from '@/escalas/lotar/limiteLegal'
import { turnosDoPosto } from '@/escalas/lotar/novaLotacao'
import { postosAtivos } from '../organizacao/situacaoDoPosto'
import { semPostoNaFicha } from './lotacaoOuUltima'
import type { FichaAberta, FormularioDaLotacao, PropsDaAba } from './tipos'

/**
 * The keys of the lotação whose value is a string, so `Hora` and `Minutos` can read and write any
 * of them as text. `horaEntrada` qualifies; a boolean such as `almocoFixo` becomes `never` and
 * drops out, and passing it would not compile.
 */
type CampoDeTexto = {
  [C in keyof FormularioDaLotacao]: FormularioDaLotacao[C] extends string ? C : never
}[keyof FormularioDaLotacao]

interface PropsDoCampo {
  ficha: FichaAberta
  campo: CampoDeTexto
  rotulo: string
  /**
   * Used only by `Minutos`; `Hora` does not read it.
   */
  hint?: string
}

/**
 * The field name serves three times: to read the value, to find its error and to build the update,
 * so one component covers all four time fields.
 */
const Hora = ({ ficha: { lotacao, mudarLotacao, erros }, campo, rotulo }: PropsDoCampo) => (
  <CampoForm label={rotulo} error={erros[campo]}>
    <CampoHora value={lotacao[campo]} aoMudar={hora => mudarLotacao({ [campo]: hora })} />
  </CampoForm>
)

/**
 * Keeps digits only, at most three: "1h30" becomes "130" and "12345" becomes "123". The value
 * stays text, so a blank field remains distinct from "0"; for the tolerances, the hint shows the
 * figure that applies when left blank.
 */
const Minutos = ({ ficha: { lotacao, mudarLotacao }, campo, rotulo, hint }: PropsDoCampo) => (
  <CampoForm label={rotulo} hint={hint}>
    <CampoTexto
      value={lotacao[campo]}
      inputMode="numeric"
      autoComplete="off"
      className="text-right tabular-nums"
      aoMudar={texto => mudarLotacao({ [campo]: texto.replace(/\D/g, '').slice(0, 3) })}
    />
  </CampoForm>
)

/** Antes do porquê da recusa, o que se pode fazer. */
function EscalaQueCabe({ ficha: { conferencia, mudarLotacao } }: PropsDaAba) {
  const { depois, veredicto, hoje } = conferencia
  // Looks for an alternative only when there is a resulting schedule and it has at least one
  // block. `escalaQueCabe` may find none, and then nothing is shown.
  const outra = depois && veredicto.bloqueios.length > 0 && escalaQueCabe(depois, hoje)
  if (!outra) return null
  return (
    <Aviso
      gravidade="info"
      acoes={
        <Botao variante="escritorio" onClick={() => mudarLotacao(outra.mudanca)}>
          Usar esta escala
        </Botao>
      }
    >
      {outra.frase}
    </Aviso>
  )
}

/** O posto e a jornada da pessoa; vai junto com a ficha, na lotação dela. */
export function EscalaDaFicha({ ficha }: PropsDaAba) {
  const { form, mudar, lotacao, mudarLotacao, postos, parametros, pode, erros } = ficha
  const { postoId, tipoJornada, diaBase, almocoFixo } = lotacao
  const plantao = tipoDeDistribuicao(tipoJornada) === 'plantao'
  const posto = postos.find(({ id }) => id === postoId)
  return (
    <SecaoDaPagina>
      <fieldset disabled={!pode.lotacao}>
        <SecaoDoFormulario id="escala" titulo="Posto e escala">
          <GradeDoFormulario minimo={LARGURA_ESTREITA}>
            <CampoForm label="Posto" className="sm:col-span-2">
              <SelecaoComBusca
                id="ficha-posto"
                buscar
                value={postoId}
                aoEscolher={postoId => mudarLotacao({ postoId })}
                vazio={semPostoNaFicha(ficha, 'Reserva técnica (sem posto)')}
                opcoes={postosAtivos(postos, postoId)}
              />
            </CampoForm>
            <CampoDoTipo
              valor={tipoJornada}
              erro={erros.tipoJornada}
              aoMudar={tipo => mudarLotacao({ tipoJornada: tipo, diasFolga: [] })}
            />
            <Hora ficha={ficha} campo="horaEntrada" rotulo="Entrada" />
            <Hora ficha={ficha} campo="horaSaida" rotulo="Saída" />
            <Minutos ficha={ficha} campo="intervaloMin" rotulo="Intervalo (min)" />
            {plantao ? (
              <CampoForm label="Um dia de trabalho" hint="O plantão se conta a partir dele.">
                <CampoData value={diaBase} aoMudar={dia => mudarLotacao({ diaBase: dia })} />
              </CampoForm>
            ) : (
              <CampoDasFolgas valor={lotacao.diasFolga} aoMudar={diasFolga => mudarLotacao({ diasFolga })} />
            )}
            <Minutos
              ficha={ficha}
              campo="toleranciaAtrasoMin"
              rotulo="Tolerância (min)"
              hint={`Em branco, ${parametros.toleranciaAtrasoMin}.`}
            />
            <Minutos
              ficha={ficha}
              campo="minutosParaFalta"
              rotulo="Vira falta com (min)"
              hint={`Em branco, ${parametros.minutosParaFalta}.`}
            />
          </GradeDoFormulario>
          <EscolhaDoTurno
            jornada={lotacao}
            doPosto={ficha.lotacaoGuardada ? null : turnosDoPosto(posto, tipoJornada)}
            aoMudar={mudarLotacao}
          />
          <EscalaQueCabe ficha={ficha} />
          <ConferenciaDaLotacao conferencia={ficha.conferencia} />
          <LinhaDeMarcar checked={almocoFixo} aoMudar={fixo => mudarLotacao({ almocoFixo: fixo })}>
            Almoço com hora fixa
          </LinhaDeMarcar>
          {almocoFixo && (
            <GradeDoFormulario minimo={LARGURA_ESTREITA}>
              <Hora ficha={ficha} campo="almocoSaida" rotulo="Saída para o almoço" />
              <Hora ficha={ficha} campo="almocoVolta" rotulo="Volta do almoço" />
            </GradeDoFormulario>
          )}
          <LinhaDeMarcar
            checked={form.almocoAutomatico === true}
            disabled={!pode.editar}
            aoMudar={almocoAutomatico => mudar({ almocoAutomatico })}
            detalhe="Nos dias de mais de seis horas sem almoço batido, o ponto desconta um."
          >
            A pessoa não bate o almoço
          </LinhaDeMarcar>
          {form.almocoAutomatico && (
            <GradeDoFormulario minimo={LARGURA_ESTREITA}>
              <CampoForm
                label="Almoço a descontar (min)"
                hint={`Em branco, ${ALMOCO_AUTOMATICO_MIN}.`}
                error={erros.almocoAutomaticoMin}
              >
                <CampoTexto
                  value={String(form.almocoAutomaticoMin ?? '')}
                  disabled={!pode.editar}
                  inputMode="numeric"
                  autoComplete="off"
                  className="text-right tabular-nums"
                  aoMudar={texto =>
                    mudar({ almocoAutomaticoMin: Number(texto.replace(/\D/g, '').slice(0, 3)) || undefined })
                  }
                />
              </CampoForm>
            </GradeDoFormulario>
          )}
        </SecaoDoFormulario>
      </fieldset>
    </SecaoDaPagina>
  )
}
