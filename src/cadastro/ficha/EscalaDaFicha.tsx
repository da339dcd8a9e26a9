import { juntarClasses } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao, SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { CATALOGO_DE_ESCALAS } from '@/escalas/jornada/catalogoDeEscalas'
import { tipoDeDistribuicao } from '@/escalas/jornada/escala'
import { postosAtivos } from '@/escalas/jornada/situacaoDoPosto'
import type { FichaAberta, FormularioDaLotacao, PropsDaAba } from './contrato'

const DIAS_DA_SEMANA = ['domingo', 'segunda', 'terça', 'quarta', 'quinta', 'sexta', 'sábado']

type CampoDeTexto = {
  [C in keyof FormularioDaLotacao]: FormularioDaLotacao[C] extends string ? C : never
}[keyof FormularioDaLotacao]

interface PropsDoCampo {
  ficha: FichaAberta
  campo: CampoDeTexto
  rotulo: string
  hint?: string
}

const Hora = ({ ficha: { lotacao, mudarLotacao, erros }, campo, rotulo }: PropsDoCampo) => (
  <CampoForm label={rotulo} error={erros[campo]}>
    <CampoHora value={lotacao[campo]} onChange={hora => mudarLotacao({ [campo]: hora })} />
  </CampoForm>
)

const Minutos = ({ ficha: { lotacao, mudarLotacao }, campo, rotulo, hint }: PropsDoCampo) => (
  <CampoForm label={rotulo} hint={hint}>
    <CampoTexto
      value={lotacao[campo]}
      inputMode="numeric"
      autoComplete="off"
      className="text-right tabular-nums"
      onChange={({ target }) => mudarLotacao({ [campo]: target.value.replace(/\D/g, '').slice(0, 3) })}
    />
  </CampoForm>
)

function DiasDeFolga({ ficha: { lotacao, mudarLotacao } }: PropsDaAba) {
  const { diasFolga } = lotacao
  const alternar = (dia: number) =>
    mudarLotacao({ diasFolga: diasFolga.includes(dia) ? diasFolga.filter(d => d !== dia) : [...diasFolga, dia].sort() })
  return (
    <fieldset className="col-span-full">
      <legend className="mb-1 text-sm font-medium text-slate-700">Dias de folga</legend>
      <div className="flex flex-wrap gap-1.5">
        {DIAS_DA_SEMANA.map((nome, dia) => (
          <button
            key={nome}
            type="button"
            aria-pressed={diasFolga.includes(dia)}
            onClick={() => alternar(dia)}
            className={juntarClasses(
              'alvo rounded-md border px-3 text-sm disabled:cursor-not-allowed disabled:opacity-50',
              diasFolga.includes(dia)
                ? 'border-marca-600 bg-marca-50 font-medium text-marca-800'
                : 'border-slate-300 bg-white text-slate-700 enabled:hover:bg-slate-50',
            )}
          >
            {nome}
          </button>
        ))}
      </div>
    </fieldset>
  )
}

/** O posto e a jornada da pessoa; vai junto com a ficha, na lotação dela. */
export function EscalaDaFicha({ ficha }: PropsDaAba) {
  const { lotacao, mudarLotacao, postos, parametros, pode } = ficha
  const { postoId, tipoJornada, diaBase, almocoFixo } = lotacao
  const plantao = tipoDeDistribuicao(tipoJornada) === 'plantao'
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
                onChange={({ target }) => mudarLotacao({ postoId: target.value })}
              >
                <option value="">Reserva técnica (sem posto)</option>
                {postosAtivos(postos, postoId).map(({ id, nome }) => (
                  <option key={id} value={id}>
                    {nome}
                  </option>
                ))}
              </SelecaoComBusca>
            </CampoForm>
            <CampoForm label="Jornada">
              <Selecao value={tipoJornada} onChange={({ target }) => mudarLotacao({ tipoJornada: target.value })}>
                {!CATALOGO_DE_ESCALAS.some(({ tipo }) => tipo === tipoJornada) && <option>{tipoJornada}</option>}
                {CATALOGO_DE_ESCALAS.map(({ tipo }) => (
                  <option key={tipo}>{tipo}</option>
                ))}
              </Selecao>
            </CampoForm>
            <Hora ficha={ficha} campo="horaEntrada" rotulo="Entrada" />
            <Hora ficha={ficha} campo="horaSaida" rotulo="Saída" />
            <Minutos ficha={ficha} campo="intervaloMin" rotulo="Intervalo (min)" />
            {plantao ? (
              <CampoForm label="Um dia de trabalho" hint="O plantão se conta a partir dele.">
                <CampoData value={diaBase} onChange={dia => mudarLotacao({ diaBase: dia })} />
              </CampoForm>
            ) : (
              <DiasDeFolga ficha={ficha} />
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
          <LinhaDeMarcar checked={almocoFixo} onChange={fixo => mudarLotacao({ almocoFixo: fixo })}>
            Almoço com hora fixa
          </LinhaDeMarcar>
          {almocoFixo && (
            <GradeDoFormulario minimo={LARGURA_ESTREITA}>
              <Hora ficha={ficha} campo="almocoSaida" rotulo="Saída para o almoço" />
              <Hora ficha={ficha} campo="almocoVolta" rotulo="Volta do almoço" />
            </GradeDoFormulario>
          )}
        </SecaoDoFormulario>
      </fieldset>
    </SecaoDaPagina>
  )
}
