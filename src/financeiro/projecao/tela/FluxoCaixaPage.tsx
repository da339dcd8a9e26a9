/*
 * Shows the projected cash of the coming days and lets the user change the horizon, simulate late
 * clients, set a reserve and try out leaving payments out. The horizon and the delay switch are
 * arguments of the reading hook, so changing them asks for another projection. The reserve and the
 * set of ids left out are not passed to it: they go down to the rehearsal, which applies them to
 * the projection already read. Printing and the due-days window hang on the same reading.
 */
import { useState } from 'react'
import { useImprimir } from '@/data/papel/useImprimir'
import { pluralizar } from '@/data/texto/basico'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { AguardarLeitura } from '@/data/ui/pagina/AguardarLeitura'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { AvisoDeParteDosClientes } from '../../AvisoDeParteDosClientes'
import { AvisoSemEmpresa } from '../../AvisoSemEmpresa'
import { papelFluxoDeCaixa } from '../../papeis/papelFluxoDeCaixa'
import { recorteDaEmpresa } from '../../papeis/recorteDaEmpresa'
import type { CaixaProjetado } from '../montarProjecao'
import { ajustaOCaixa } from '../regraDeGravacao'
import { useProjecaoDeCaixa } from '../useProjecaoDeCaixa'
import { AvisoPorEmail } from './AvisoPorEmail'
import { EnsaioDoCaixa } from './EnsaioDoCaixa'
import { JanelaDosVencimentos } from './JanelaDosVencimentos'

/**
 * The ids are strings because the segment control works with text, while the page keeps a number:
 * String(dias) picks the segment and Number(valor) stores the choice. The initial 30 has to stay
 * among these values, or no segment would match on opening.
 */
const HORIZONTES = ['15', '30', '60', '90'].map(valor => ({ id: valor, nome: `${valor} dias` }))

const SO_O_FATURADO =
  'Só entram as faturas já geradas, emitidas ou previstas: o que os contratos ainda vão faturar não está na projeção.'

/**
 * Grave warnings stay in the open, one box per text, and the others are folded under a title with
 * their count. The texts double as React keys, so two equal texts in the same list would collide.
 */
function Ressalvas({ caixa: { avisos, graves, resumoDosTributos } }: { caixa: CaixaProjetado }) {
  // The fixed caveat comes first, so the fold is never empty: with two entries in avisos the title
  // counts 3.
  const outros = [SO_O_FATURADO, ...avisos]
  return (
    <>
      {graves.map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      <AlertaRecolhivel
        titulo={`${pluralizar(outros.length, 'ressalva', 'ressalvas')} desta projeção`}
        resumo={resumoDosTributos}
      >
        <ul className="flex list-disc flex-col gap-1 pl-5 text-sm">
          {outros.map(aviso => (
            <li key={aviso}>{aviso}</li>
          ))}
        </ul>
      </AlertaRecolhivel>
    </>
  )
}

export function FluxoCaixaPage() {
  const { ator } = useAuth()
  const { empresaSelecionada } = useEmpresa()
  const mostrarPapel = useImprimir()
  const marca = useMarcaDoFinanceiro()
  const [dias, setDias] = useState(30)
  const [comAtrasos, setComAtrasos] = useState(true)
  // Null means the rehearsal is off; an empty set means it is on with nothing left out yet. The
  // checkbox relies on this, since an empty Set is truthy. Switching off goes back to null and
  // drops the choices.
  const [deFora, setDeFora] = useState<ReadonlySet<string> | null>(null)
  // Stays undefined until the user types, so that the saved minimum can show through when the
  // settings arrive after the first render.
  const [reservaDigitada, setReservaDigitada] = useState<number>()
  const [mudandoOsDias, setMudandoOsDias] = useState(false)
  const leitura = useProjecaoDeCaixa({ dias, comAtrasos })
  const { caixa, ajustes } = leitura
  // A typed value wins over the saved one, and without either the reserve is 0. The ?? matters:
  // with 500000 cents saved and 0 typed, the reserve is 0, while || would bring the 500000 back.
  const reserva = reservaDigitada ?? ajustes?.alertaCaixa?.saldoMinimoCentavos ?? 0
  // One permission governs both the due-days button and the e-mail notice below.
  const ajusta = !!ator && ajustaOCaixa(ator)

  // Prints the projection as it was read: neither deFora nor the reserve is handed over, so a
  // rehearsal on screen does not change the paper. The filters describe the horizon, the delay
  // option and the company in force at the click.
  function imprimir() {
    if (!caixa) return
    const filtros = [
      `Horizonte: ${dias} dias`,
      comAtrasos ? 'Considerando o atraso típico de cada cliente' : 'Sem simular atraso de cliente',
      recorteDaEmpresa(ator, empresaSelecionada, leitura.empresas),
    ]
    // filtros and marca come after the spread, so they win over fields of the same name in caixa.
    mostrarPapel(papelFluxoDeCaixa({ ...caixa, filtros, marca }), 'o relatório')
  }

  // Set.delete returns true when the id was there, so one call both tests and removes: from {a,
  // b}, toggling a gives {b}, and toggling it again puts it back. The copy is needed because React
  // compares state by reference and would skip the render if the same Set were changed in place.
  function alternar(id: string) {
    const novos = new Set(deFora)
    if (!novos.delete(id)) novos.add(id)
    setDeFora(novos)
  }

  // The e-mail notice sits outside the waiting block and depends on ajustesLidos alone, so it does
  // not need the projection to be ready. The due-days window is mounted on opening and unmounted
  // on closing, which makes its draft start again from the current due days.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Fluxo de caixa"
        subtitulo="O que entra e o que sai nos próximos dias, com a folha e os tributos estimados."
        acoes={
          <>
            {ajusta && (
              <Botao variante="secundario" disabled={!caixa} onClick={() => setMudandoOsDias(true)}>
                Dias de vencimento
              </Botao>
            )}
            <Botao disabled={!caixa} onClick={imprimir}>
              Imprimir
            </Botao>
          </>
        }
      />
      <div data-sem-aviso className="flex flex-wrap items-end gap-x-5 gap-y-3">
        <Segmentos
          rotulo="Horizonte"
          valor={String(dias)}
          opcoes={HORIZONTES}
          aoMudar={valor => setDias(Number(valor))}
        />
        <AntesDaLista titulo="Opções">
          <div className="flex flex-wrap items-end gap-x-5 gap-y-3">
            <CampoForm label="Reserva mínima" className="w-44">
              <CampoDinheiro valueCents={reserva} aoMudar={setReservaDigitada} />
            </CampoForm>
            <LinhaDeMarcar checked={comAtrasos} aoMudar={setComAtrasos}>
              Considerar o atraso típico de cada cliente
            </LinhaDeMarcar>
            <LinhaDeMarcar checked={!!deFora} aoMudar={ligado => setDeFora(ligado ? new Set() : null)}>
              Ensaiar pagamentos
            </LinhaDeMarcar>
          </div>
        </AntesDaLista>
      </div>
      <AguardarLeitura leitura={leitura} oQue="os lançamentos">
        {caixa && (
          <>
            <AvisoDeParteDosClientes />
            <AvisoSemEmpresa {...leitura.registros} />
            <Ressalvas caixa={caixa} />
            <EnsaioDoCaixa caixa={caixa} reserva={reserva} deFora={deFora} alternar={alternar} />
          </>
        )}
      </AguardarLeitura>
      {ajusta && leitura.ajustesLidos && <AvisoPorEmail ajustes={ajustes} reserva={reserva} />}
      {mudandoOsDias && (
        <JanelaDosVencimentos vencimentos={leitura.vencimentos} aoFechar={() => setMudandoOsDias(false)} />
      )}
    </Pagina>
  )
}
