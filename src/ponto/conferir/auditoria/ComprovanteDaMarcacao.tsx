/*
 * Shows everything known about one punch in a window, as a list of labelled values. The rows
 * combine what the punch itself stores with the person, employer and post found in the records it
 * is given, and a disregarded punch also gets a notice saying who set it aside and when.
 */
import { dataHoraBrAs, diaBr, horaComSegundos } from '@/data/calendario/textos'
import { comPontos } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Janela } from '@/data/ui/janelas/Janela'
import { type LinhaDeValor, Valores } from '@/data/ui/pagina/Valores'
import type { Ponto } from '../../tipos'
import {
  type Cadastros,
  empregadorDaMarcacao,
  formaDaBatida,
  postoDaMarcacao,
  quemBateu,
  textoDaConfianca,
} from './marcacoes'
import { SeloDoLocal } from './SeloDoLocal'

/**
 * Tests for undefined rather than falsiness, so a number zero would still appear; a missing value
 * gives false, which React does not draw.
 */
const codigo = (valor: string | number | undefined) => valor !== undefined && <span className="font-mono">{valor}</span>

/**
 * The order here is the order on screen. Every row is present even when its value is missing, and
 * a person absent from the records leaves registration and PIS undefined instead of failing.
 */
function camposDe(ponto: Ponto, cadastros: Cadastros): LinhaDeValor[] {
  const pessoa = cadastros.pessoas.get(ponto.funcionarioId)
  const empresa = empregadorDaMarcacao(ponto, cadastros)
  return [
    ['Tipo', ponto.tipo],
    ['Quando', `${diaBr(ponto.data)} às ${horaComSegundos(ponto.data)}`],
    ['NSR', codigo(ponto.nsr)],
    ['Hash', codigo(ponto.hash)],
    ['Ficha do hash (juntada a esta)', codigo(ponto.funcionarioIdOriginal)],
    ['Matrícula', pessoa?.matricula],
    ['PIS', pessoa?.pis],
    ['Empregador', comPontos(empresa?.nome, empresa?.cnpj)],
    ['Onde', comPontos(ponto.clienteNome, postoDaMarcacao(ponto, cadastros))],
    ['Aparelho', ponto.dispositivoNome],
    ['Como', comPontos(formaDaBatida(ponto), textoDaConfianca(ponto), ponto.liveness && 'Antifraude')],
    ['Local', ponto.geolocalizacao && <SeloDoLocal key="local" ponto={ponto} />],
    ['No lugar de', ponto.cobertura?.noLugarDeNome],
    ['Lançada por', ponto.lancadoPor],
    ['Recebida em', ponto.dataRegisto && dataHoraBrAs(ponto.dataRegisto)],
  ]
}

interface Props {
  ponto: Ponto
  cadastros: Cadastros
  aoFechar: () => void
}

/**
 * The window is open for as long as it is mounted: whoever uses it must stop rendering it when
 * `aoFechar` is called.
 */
export const ComprovanteDaMarcacao = ({ ponto, cadastros, aoFechar }: Props) => (
  <Janela open aoFechar={aoFechar} title="Comprovante da marcação" subtitulo={quemBateu(ponto, cadastros)}>
    {ponto.desconsiderada && (
      <Aviso gravidade="info" className="mb-3">
        Desconsiderada por {ponto.desconsiderada.por} em {dataHoraBrAs(ponto.desconsiderada.em)}: não entra nas contas,
        e continua no AFD.
      </Aviso>
    )}
    <Valores linhas={camposDe(ponto, cadastros)} />
  </Janela>
)
