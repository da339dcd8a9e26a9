/*
 * Turns one celula into the notices and coverage badges for a posto on a given day: holiday, a day
 * the contract asks nobody for, job titles that don't match the contract's functions, then one
 * badge per coverage line. The facts arrive ready in the celula, and textoDaLinhaDeCobertura words
 * each line. The component's own state is just whether CargosDoPosto is open. With nothing to
 * show, the wrapper has no children and empty:hidden collapses it.
 */
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { Botao } from '@/data/ui/pagina/Botao'
import { CargosDoPosto } from '../../postos/CargosDoPosto'
import type { Posto } from '../../tipos'
import { type CelulaDoDia, deixaAVaga } from '../celulas'
import { textoDaLinhaDeCobertura } from './textosDoDia'

/**
 * A closing holiday wins over the count of people off. When the posto stays open, a
 * folgamNoFeriado of zero or undefined drops the middle clause and leaves "o posto funciona."
 */
function textoDoFeriado({ feriado, folgamNoFeriado }: CelulaDoDia): string {
  if (feriado?.fecha) return 'o posto fecha.'
  const folgam = folgamNoFeriado
    ? `, e ${pluralizar(folgamNoFeriado, 'pessoa folga', 'pessoas folgam')} pelo feriado`
    : ''
  return `o posto funciona${folgam}.`
}

interface Props {
  posto: Posto
  celula: CelulaDoDia
  hoje: Dia
}

export function PlacarDoDia({ posto, celula, hoje }: Props) {
  const [contando, setContando] = useState(false)
  const { feriado, conferirCargos, semExpediente } = celula
  // Today still counts, past days don't. It takes one avulso who has not left the vacancy, and the
  // warning then replaces the ordinary holiday notice.
  const cobreComOPostoFechado =
    !!feriado?.fecha && celula.data >= hoje && celula.pessoas.some(pessoa => pessoa.avulso && !deixaAVaga(pessoa))
  // A line with 0 expected and 0 present says nothing and drops out; 0 expected with 1 present
  // stays.
  const linhas = celula.cobertura.filter(({ previsto, real }) => previsto || real)
  return (
    <div className="flex flex-col gap-2 empty:hidden">
      {cobreComOPostoFechado ? (
        <Aviso>O posto fecha neste feriado. Confira se a cobertura continua.</Aviso>
      ) : (
        feriado && (
          <Aviso gravidade="info">
            Feriado ({feriado.nome}): {textoDoFeriado(celula)}
          </Aviso>
        )
      )}
      {semExpediente && <Aviso gravidade="info">O contrato não pede ninguém neste dia.</Aviso>}
      {conferirCargos && (
        <Aviso
          acoes={
            <Botao variante="escritorio" onClick={() => setContando(true)}>
              Contar estes cargos para o contrato
            </Botao>
          }
        >
          Os cargos da equipe ({conferirCargos.cargos.join(', ')}) não são as funções do contrato (
          {conferirCargos.funcoes.join(', ')}): as vagas não estão sendo contadas.
        </Aviso>
      )}
      {linhas.length > 0 && (
        <ul aria-label="Cobertura" className="flex flex-wrap gap-1.5">
          {linhas.map(linha => (
            <li key={linha.indice ?? linha.rotulo} className="max-w-full">
              <Selo quebra tom={linha.vago ? 'grave' : linha.previsto && !conferirCargos ? 'ok' : 'info'}>
                {linha.rotulo}: {textoDaLinhaDeCobertura(linha, celula, !!posto.previstos?.length)}
              </Selo>
            </li>
          ))}
        </ul>
      )}
      {contando && conferirCargos && (
        <CargosDoPosto posto={posto} dados={conferirCargos} aoFechar={() => setContando(false)} />
      )}
    </div>
  )
}
