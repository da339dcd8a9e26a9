/*
 * Gives drivers their own entry points for fuel and defects. One part lists the latest fuel
 * records the person takes part in and opens the detail drawer. The other offers two buttons over
 * the active cars from useCarrosDoTelefone: fuel opens the form with the car in use already
 * chosen, and a defect goes straight to the report when that car is known, or through a car
 * chooser when it isn't.
 */
import { limitar, onde, ordenarPor } from '@nuvem/cliente/banco'
import { Fuel, TriangleAlert } from 'lucide-react'
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { Botao } from '@/data/ui/pagina/Botao'
import type { Ator } from '@/sessao/permissoes/ator'
import { FormularioDeAvisoDeDefeito } from '../consertar/FormularioDeAvisoDeDefeito'
import { estadoDoVeiculo } from '../regras/frota'
import { opcoesDosCarros } from '../regras/veiculo'
import type { Veiculo } from '../tipos'
import { useCarrosDoTelefone } from '../vistoriar/useCarrosDoTelefone'
import { lerAbastecimento } from './abastecimento'
import { DetalheDoAbastecimento } from './DetalheDoAbastecimento'
import { FormularioDeAbastecimento } from './FormularioDeAbastecimento'
import { SeloDoReembolso } from './SeloDoReembolso'

const ULTIMOS = 5

/** Os que a pessoa fez ou lançou, com o reembolso de cada um. */
export function MeusAbastecimentos({ uid }: { uid: string }) {
  // The query does the narrowing: records whose participantes contain this uid, newest first, cut
  // at five. Ordering before the limit is what makes them the latest five and not just any five.
  const { data } = useCollection(
    'abastecimentos',
    onde('participantes', 'array-contains', uid),
    ordenarPor('em', 'desc'),
    limitar(ULTIMOS),
  )
  const [aberto, setAberto] = useState('')
  // Raw documents go through lerAbastecimento with their id before anything is shown, so the list
  // and the drawer work on the same parsed shape.
  const feitos = data.map(dados => lerAbastecimento(dados, dados.id))
  // Looked up again on each render, so the drawer follows updates to the record. If newer records
  // push it out of the five, the drawer closes.
  const feito = feitos.find(({ id }) => id === aberto)
  // Nothing is rendered for an empty list, which also covers the time before the first data
  // arrives.
  if (!feitos.length) return null
  return (
    <AntesDaLista titulo="Meus últimos abastecimentos">
      <section className="cartao">
        <h3 className="mb-1 text-sm font-semibold text-slate-900 max-sm:sr-only">Meus últimos abastecimentos</h3>
        <ul className="divide-y divide-slate-200 text-sm">
          {feitos.map(um => (
            <li key={um.id} className="flex flex-wrap items-center justify-between gap-x-4 gap-y-1 py-2">
              <button
                type="button"
                className="alvo min-w-0 text-left text-marca-700 hover:underline"
                onClick={() => setAberto(um.id)}
              >
                {[dataHoraBr(um.em), um.placa, um.valorCentavos !== null && formatarCentavos(um.valorCentavos)]
                  .filter(Boolean)
                  .join(' · ')}
              </button>
              <SeloDoReembolso abastecimento={um} />
            </li>
          ))}
        </ul>
      </section>
      {feito && <DetalheDoAbastecimento feito={feito} aoFechar={() => setAberto('')} />}
    </AntesDaLista>
  )
}

interface PropsDaEscolha {
  veiculos: readonly Veiculo[]
  aoEscolher: (veiculo: Veiculo) => void
  aoFechar: () => void
}

/**
 * The selection stays empty because a choice is handed on at once and not kept here; there is no
 * confirm button, only cancel.
 */
const QualCarro = ({ veiculos, aoEscolher, aoFechar }: PropsDaEscolha) => (
  <Janela open title="Qual carro tem o defeito?" aoFechar={aoFechar} footer={<BotaoCancelar />}>
    <CampoForm label="Carro">
      <Selecao
        value=""
        vazio="Escolha o carro"
        opcoes={opcoesDosCarros(veiculos)}
        aoEscolher={id => {
          // The select gives back an id while the caller needs the whole car. An id without a
          // match is ignored and the window stays open.
          const escolhido = veiculos.find(veiculo => veiculo.id === id)
          if (escolhido) aoEscolher(escolhido)
        }}
      />
    </CampoForm>
  </Janela>
)

/** O que quem dirige registra fora da vistoria: um abastecimento e um defeito. */
export function RegistrosDoMotorista({ ator }: { ator: Ator }) {
  const { carros } = useCarrosDoTelefone()
  // The value 'defeito' opens only the car chooser. The report form depends on comDefeito, so the
  // defect path takes two steps and two states.
  const [abrindo, setAbrindo] = useState<'abastecer' | 'defeito' | null>(null)
  const [comDefeito, setComDefeito] = useState<Veiculo | null>(null)
  // Inactive cars are dropped before anything else, so neither the buttons nor the forms offer
  // them. With none left, the whole block disappears.
  const veiculos = carros.map(({ veiculo }) => veiculo).filter(({ situacao }) => situacao === 'ativo')
  if (!veiculos.length) return null
  // Finds the car this user has out now. The state must be checked first, since comUid is read
  // only from a car in use. With several matches the first in the list wins.
  const comigo = veiculos.find(veiculo => {
    const estado = estadoDoVeiculo(veiculo)
    return estado.estado === 'em-uso' && estado.comUid === ator.uid
  })
  function avisarDefeito() {
    // Someone already driving a car isn't asked which one; the report opens on it directly.
    if (comigo) setComDefeito(comigo)
    else setAbrindo('defeito')
  }
  return (
    <>
      <div className="flex flex-wrap gap-2">
        <Botao variante="secundario" icone={<Fuel aria-hidden size={16} />} onClick={() => setAbrindo('abastecer')}>
          Abastecer
        </Botao>
        <Botao variante="secundario" icone={<TriangleAlert aria-hidden size={16} />} onClick={avisarDefeito}>
          Avisar defeito
        </Botao>
      </div>
      {abrindo === 'abastecer' && (
        <FormularioDeAbastecimento
          ator={ator}
          veiculos={veiculos}
          veiculoInicial={comigo?.id}
          aoFechar={() => setAbrindo(null)}
        />
      )}
      {abrindo === 'defeito' && (
        <QualCarro
          veiculos={veiculos}
          aoFechar={() => setAbrindo(null)}
          aoEscolher={veiculo => {
            // Closes the chooser as the report opens; otherwise both windows would be on screen.
            setAbrindo(null)
            setComDefeito(veiculo)
          }}
        />
      )}
      {comDefeito && (
        <FormularioDeAvisoDeDefeito ator={ator} veiculo={comDefeito} aoFechar={() => setComDefeito(null)} />
      )}
    </>
  )
}
