/*
 * Asks how the person will travel a route and hands the answer to aoEscolher as a single object.
 * The choice of transport decides which vehicle applies, and the vehicle decides whether a
 * dashboard reading must be given or was already taken at the inspection. These are recomputed on
 * each render from a few state values, and confirming goes ahead only when no error remains.
 * Withdrawing another car is passed to the parent, which reports it back through recente.
 */
import { useState } from 'react'
import type { PosicaoDoAparelho } from '@/data/mapa/posicao'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CartoesDeOpcao } from '@/data/ui/formulario/CartoesDeOpcao'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { estadoDoVeiculo } from '@/frota/regras/frota'
import type { Veiculo } from '@/frota/tipos'
import type { PainelDaRota } from '@/frota/usos/kmDasRotas'
import { kmEmTexto } from '@/frota/usos/textos'
import { CampoDoPainel, PAINEL_VAZIO } from './CampoDoPainel'
import type { EscolhaDoCaminho } from './comecarRota'
import type { ModoDeslocamento } from './visitaEstado'
import { carrosParaARota, modoDoVeiculo } from './visitaFrota'
import { errosDoPainel } from './visitaPainel'

/** O carro que a pessoa acabou de retirar para esta rota, com o que a vistoria já mostrou do painel. */
export interface RetiradaRecente {
  veiculoId: string
  retiradaId: string
  /**
   * Null when the inspection left no reading; the form then asks for one.
   */
  painel: PainelDaRota | null
}

type Como = 'pe' | 'frota' | 'proprio'

const COMOS = [
  { valor: 'pe', titulo: 'A pé', ajuda: 'Ou de transporte público.' },
  { valor: 'frota', titulo: 'Carro da frota', ajuda: 'Os km da rota vão para o uso do carro.' },
  { valor: 'proprio', titulo: 'Veículo próprio', ajuda: 'Com a foto do painel no começo e no fim.' },
] as const satisfies readonly { valor: Como; titulo: string; ajuda: string }[]

interface Props {
  rotaNome: string
  supervisorNome: string
  /** "Começar a rota", ou "Vincular" na que já começou. */
  concluir: string
  /**
   * The list is split by carrosParaARota into cars with this person, free ones and those in use by
   * others.
   */
  veiculos: readonly Veiculo[]
  /** Por que os carros ainda não estão à vista. */
  semCarros: string | null
  uid: string
  recente: RetiradaRecente | null
  obterGeo: () => PosicaoDoAparelho | null
  salvando: boolean
  aoRetirar: (veiculo: Veiculo) => void
  aoEscolher: (escolha: EscolhaDoCaminho) => void
  aoFechar: () => void
}

export function ComoVaiARota(props: Props) {
  const { rotaNome, supervisorNome, concluir, veiculos, uid, recente, salvando, aoRetirar, aoEscolher, aoFechar } =
    props
  const { comigo, disponiveis, ocupados } = carrosParaARota(veiculos, uid)
  // Sem sinal, o carro recém-retirado pode ainda aparecer como livre.
  const retirado = veiculos.find(({ id }) => id === recente?.veiculoId)
  // includes compares references, so this relies on carrosParaARota returning the same objects it
  // received; copies would list the car twice.
  const meus = retirado && !comigo.includes(retirado) ? [...comigo, retirado] : comigo
  // Initial values are read only on mount. A car that arrives in the list later can be picked, but
  // doesn't change the transport already selected.
  const [como, setComo] = useState<Como>(meus.length ? 'frota' : 'pe')
  // The car just withdrawn comes first, then the first one already with the person. An empty id
  // matches no car.
  const [carroId, setCarroId] = useState(retirado?.id ?? meus[0]?.id ?? '')
  const [aRetirar, setARetirar] = useState('')
  const [moto, setMoto] = useState<'carro' | 'moto'>('carro')
  const [painel, setPainel] = useState(PAINEL_VAZIO)

  // Looked up again on each render, so a car that leaves the list stops counting. Switching
  // transport also makes it null but keeps carroId, and going back to the fleet restores the pick.
  const carro = como === 'frota' ? (meus.find(({ id }) => id === carroId) ?? null) : null
  // The inspection reading is valid only for the car it was taken from; picking another car asks
  // for a new one.
  const daVistoria = carro && carro.id === recente?.veiculoId ? recente.painel : null
  // On foot nothing is asked. An own vehicle needs a reading, because carro is null there and so
  // is daVistoria. A fleet trip with no car chosen shows only the car error.
  const pedePainel = (como === 'proprio' || !!carro) && !daVistoria
  // The panel errors are switched off when no panel is asked for, so a half-filled reading hidden
  // by a change of transport can't block the confirmation.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    carro: como === 'frota' && !carro && 'Retire o carro antes de começar.',
    ...(pedePainel ? errosDoPainel(painel) : { km: false, foto: false }),
  }))
  const estado = carro && estadoDoVeiculo(carro)
  // For a car in use the higher of the two readings is taken: 45210 in its state and 45180 in
  // kmAtual give 45210. An own vehicle has no minimum, and a 0 is turned into null when passed to
  // the field, so no hint of 0 km appears.
  const kmMinimo = carro ? (estado?.estado === 'em-uso' ? Math.max(estado.km, carro.kmAtual) : carro.kmAtual) : null

  function escolher() {
    // Must come before anything is sent: a truthy result means errors are pending, and the window
    // stays open with them.
    if (cobrarErros()) return
    // All three entries are built whatever was chosen, so frota needs a fallback for when carro is
    // null; that value isn't used, since a fleet trip without a car stops at the check above.
    const modos: Record<Como, ModoDeslocamento> = {
      pe: 'pe',
      proprio: moto,
      frota: carro ? modoDoVeiculo(carro) : 'carro',
    }
    // The inspection reading wins over a typed one, and typed values go only if the panel was
    // being asked for. Someone who types 45210 for an own vehicle and then switches to walking
    // sends a null panel.
    aoEscolher({
      modoDeslocamento: modos[como],
      carro,
      retiradaId: carro && carro.id === recente?.veiculoId ? recente.retiradaId : null,
      veiculoProprio: como === 'proprio',
      painel: daVistoria ?? (pedePainel ? painel : null),
    })
  }

  return (
    <Janela
      open
      title="Como você vai?"
      subtitulo={rotaNome}
      aoFechar={aoFechar}
      principal={{ rotulo: concluir, fazendo: 'Gravando…', gravando: salvando, aoClicar: escolher }}
    >
      <div className="flex flex-col gap-5">
        <CartoesDeOpcao rotulo="Deslocamento" valor={como} opcoes={COMOS} aoMudar={setComo} />
        {como === 'frota' && (
          <GrupoForm label="Carro" error={erros.carro}>
            <div className="flex flex-col gap-3">
              {meus.length > 0 && (
                <CartoesDeOpcao
                  rotulo="Com você agora"
                  valor={carroId}
                  opcoes={meus.map(({ id, placa, modelo }) => ({ valor: id, titulo: placa, ajuda: modelo }))}
                  aoMudar={setCarroId}
                />
              )}
              {disponiveis.length > 0 && (
                <div className="flex flex-wrap items-end gap-2">
                  <CampoForm label="Retirar outro carro" className="min-w-0 flex-1">
                    <Selecao
                      value={aRetirar}
                      vazio="Escolha o carro"
                      opcoes={disponiveis
                        .filter(({ id }) => id !== retirado?.id)
                        .map(({ id, placa, modelo }) => ({ id, nome: [placa, modelo].filter(Boolean).join(' · ') }))}
                      aoEscolher={setARetirar}
                    />
                  </CampoForm>
                  <Botao
                    variante="secundario"
                    disabled={!aRetirar}
                    onClick={() => {
                      // The id is kept in state while the list may change, so it is looked up at
                      // the click; a car no longer free is not found and nothing is requested.
                      const escolhido = disponiveis.find(({ id }) => id === aRetirar)
                      if (escolhido) aoRetirar(escolhido)
                    }}
                  >
                    Retirada
                  </Botao>
                </div>
              )}
              {ocupados.length > 0 && (
                <details className="text-sm text-slate-600">
                  <summary className="alvo cursor-pointer">
                    {pluralizar(ocupados.length, 'carro', 'carros')} em uso
                  </summary>
                  {ocupados.map(({ v, com }) => `${v.placa} com ${com}`).join(', ')}.
                </details>
              )}
              {!meus.length && !disponiveis.length && (
                <Aviso>{props.semCarros ?? 'Nenhum carro da frota está livre agora.'}</Aviso>
              )}
            </div>
          </GrupoForm>
        )}
        {como === 'proprio' && (
          <CampoForm label="Veículo">
            <Selecao
              value={moto}
              opcoes={{ carro: 'Carro', moto: 'Moto' }}
              aoEscolher={valor => setMoto(valor === 'moto' ? 'moto' : 'carro')}
            />
          </CampoForm>
        )}
        {daVistoria && (
          <Aviso gravidade="certo">O painel já está na vistoria de retirada: {kmEmTexto(daVistoria.km)}.</Aviso>
        )}
        {pedePainel && (
          <div>
            <CampoDoPainel
              momento="inicio"
              placa={carro?.placa ?? 'veículo próprio'}
              kmMinimo={kmMinimo || null}
              local={rotaNome}
              extra={`Supervisor: ${supervisorNome}`}
              obterGeo={props.obterGeo}
              valor={painel}
              aoMudar={setPainel}
            />
            {(erros.km || erros.foto) && (
              <p role="alert" data-erro-no-campo="" className="mt-1 text-sm text-red-700">
                {erros.km || erros.foto}
              </p>
            )}
          </div>
        )}
      </div>
    </Janela>
  )
}
