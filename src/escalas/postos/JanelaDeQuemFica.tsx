/*
 * Asks how many of a contract's people stay in one posto, line by line, and saves the answer along
 * with the changes it forces on the other postos. The props are frozen into state on opening, and
 * the starting numbers come from that snapshot. From what is typed, each render derives which
 * postos change, what was expected before and which errors apply. Saving uses the same derived
 * list, so what was announced on screen is what gets written.
 */
import { SEMPRE } from '@nuvem/comum/anteriores'
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { somaDe } from '@/data/empresa/somaDe'
import { emLista, soDigitos } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { DesdeQuando } from '@/data/ui/formulario/DesdeQuando'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { desdeQuandoAoAbrir } from '@/data/ui/formulario/respostaDesdeQuando'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import type { Contrato } from '@/faturamento/tipos'
import { contratados } from '../agenda/efetivo'
import type { LinhaPrevista, Posto } from '../tipos'
import { erroDaMudanca } from './mudancaComData'
import {
  comecoDaReparticao,
  linhasARepartir,
  outrosQueMudam,
  type PostoDoContrato,
  quantosEspera,
} from './repartirContrato'
import { fraseDaFalha, gravarReparticao, linhaPrevista } from './salvarPosto'

/**
 * mudaOsOutros decides who gives way: either the other postos adjust to the numbers typed here, or
 * they stay as they are and limit them.
 */
export interface ContratoARepartir {
  contrato: Contrato
  outros: readonly PostoDoContrato[]
  mudaOsOutros: boolean
}

interface Props extends ContratoARepartir {
  posto: Posto
  aoFechar: () => void
}

/**
 * Empty parts vanish with their separators, and the hours need both ends: "Vigilante · 12x36 ·
 * 07:00–19:00", but "Vigilante · 12x36" if one hour is missing.
 */
const nomeDaLinha = ({ funcao, escala, horaInicio, horaFim }: LinhaPrevista) =>
  [funcao, escala, horaInicio && horaFim && `${horaInicio}–${horaFim}`].filter(Boolean).join(' · ')

export function JanelaDeQuemFica({ posto: aberto, contrato, outros: osOutros, mudaOsOutros, aoFechar }: Props) {
  const { gravar, gravando } = useGravacao({ frase: fraseDaFalha })
  // O que um colega mudar entretanto recusa a gravação, em vez de mudar os números à frente da pessoa.
  const [{ posto, outros, linhas }] = useState({
    posto: aberto,
    outros: osOutros,
    linhas: linhasARepartir(contrato.funcoes ?? []),
  })
  // Gives a starting number and a maximum for each contract line. The order must match linhas,
  // because the same index i ties together linhas, comeco, numeros, the errors and the hints.
  const [comeco] = useState(() => comecoDaReparticao({ linhas, posto, outros, mudaOsOutros }))
  const [numeros, setNumeros] = useState(() => comeco.map(({ numero }) => numero))
  // Um posto novo não muda o que os mais antigos já esperavam antes dele.
  const [desdeQuando, setDesdeQuando] = useState(() => {
    // Only postos this save can change are looked at. A single one for which desdeQuandoAoAbrir
    // has no ready answer leaves the question open, so the user has to reply.
    const antigo = [posto, ...(mudaOsOutros ? outros : [])].find(({ criadoEm }) => !desdeQuandoAoAbrir(criadoEm))
    return antigo ? null : SEMPRE
  })
  // Derived on each render rather than stored, so the hints, the warnings and the save can't drift
  // apart.
  const mudam = mudaOsOutros ? outrosQueMudam({ linhas, outros }, numeros) : []
  // Earlier headcounts, such as "8 em Portaria", for this posto and the ones that change. Those
  // that expected nobody drop out; if that leaves the list empty, the date question is neither
  // shown nor demanded.
  const eram = [posto, ...mudam.map(({ antes }) => antes)].flatMap(({ nome, previstos = [] }) => {
    const quantos = somaDe(previstos, contratados)
    return quantos ? `${quantos} em ${nome}` : []
  })
  // The keys are line indexes as text, which erros[i] reads back in the form. With a maximum of 8,
  // typing 8 passes and 9 gets a message, whose wording depends on whether the other postos can
  // give way.
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    Object.fromEntries([
      ...comeco.map(({ maximo }, i) => [
        String(i),
        numeros[i]! > maximo &&
          (mudaOsOutros
            ? `O contrato tem ${maximo}.`
            : `Neste posto cabem até ${maximo}: o resto já está nos outros, que você não muda.`),
      ]),
      ['desdeQuando', eram.length > 0 && erroDaMudanca(desdeQuando, hoje())],
    ]),
  )
  const fica = (i: number) =>
    mudam.flatMap(({ antes, previstos }) => {
      // Compares the same posto with its new and its old previstos, for line i alone; an equal
      // result produces no sentence.
      const depois = quantosEspera(linhas, { ...antes, previstos })[i]!
      return depois === quantosEspera(linhas, antes)[i] ? [] : `${antes.nome} fica com ${depois}.`
    })
  // Counts the others as they were on opening; what they will have after the change is told by
  // fica.
  const estao = (i: number) =>
    outros.flatMap(outro => {
      const quantos = quantosEspera(linhas, outro)[i]
      return quantos ? `${quantos} em ${outro.nome}` : []
    })
  async function salvar() {
    if (cobrarErros()) return
    // Lines for which contratados gives zero are left out, so they are not stored as empty
    // expectations.
    const previstos = linhas.map((linha, i) => linhaPrevista({ ...linha, quantidade: numeros[i]! })).filter(contratados)
    // SEMPRE fills in when no date was given, which can happen when there was no earlier headcount
    // and the question was not asked. The window closes only if gravar reports success, so after a
    // failure the typed numbers are still there.
    if (await gravar(() => gravarReparticao(contrato, posto, previstos, mudam, desdeQuando ?? SEMPRE))) aoFechar()
  }

  // The field keeps digits only and at most four, so a number runs from 0 to 9999, and clearing it
  // gives 0. numeros.with returns a new array instead of altering the state in place, which React
  // needs to notice the change.
  return (
    <Janela
      open
      title={`Quem fica em ${posto.nome}`}
      alterada={comeco.some(({ numero }, i) => numero !== numeros[i])}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <NotaDoFormulario>
          {outros.length
            ? `O contrato ${contrato.numero} tem mais de um posto: diga quantas pessoas dele ficam neste. Juntos, os postos nunca esperam mais gente do que o contrato tem.`
            : `O contrato ${contrato.numero} já não pede o que o posto esperava: confira quantas pessoas ficam, e desde quando.`}
        </NotaDoFormulario>
        {linhas.map((linha, i) => (
          <CampoForm
            key={nomeDaLinha(linha) + String(i)}
            label={`${nomeDaLinha(linha)}, ${linha.quantidade} no contrato`}
            hint={[estao(i).length > 0 && `${emLista(estao(i))}.`, ...fica(i)].filter(Boolean).join(' ')}
            error={erros[i]}
          >
            <CampoTexto
              inputMode="numeric"
              className="w-24 text-right tabular-nums"
              value={String(numeros[i])}
              onFocus={({ target }) => target.select()}
              aoMudar={texto => setNumeros(numeros.with(i, Number(soDigitos(texto).slice(0, 4))))}
            />
          </CampoForm>
        ))}
        {eram.length > 0 && (
          <DesdeQuando valor={desdeQuando} aoMudar={setDesdeQuando} valia={emLista(eram)} error={erros.desdeQuando} />
        )}
        {mudam.map(
          ({ antes, saem }) =>
            saem.length > 0 && (
              <NotaDoFormulario key={antes.id} tom="atencao">
                {antes.nome} deixa de esperar {emLista(saem)}: o contrato já não tem.
              </NotaDoFormulario>
            ),
        )}
      </div>
    </Janela>
  )
}
