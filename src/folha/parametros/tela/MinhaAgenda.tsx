/*
 * Lists the holidays and non-working days held in the form and takes new ones. Only the holiday
 * being typed is local state; each addition or removal builds a new array and sends it through
 * mudar. A holiday may repeat yearly or follow Easter, so the chosen year decides the date shown,
 * while non-working days are plain dates.
 */
import { useState } from 'react'
import type { DiaDoFeriado, FeriadoDefinido } from '@/data/calendario/catalogoDeFeriados'
import { type Dia, ehDiaIso } from '@/data/calendario/dias'
import { diaDoFeriadoNoAno } from '@/data/calendario/feriados'
import { diaBr, diaEMes } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { SelecaoDaUf } from '@/escalas/postos/SelecaoDaUf'
import { diaDeTodoAno } from '../agendaDeFeriados'
import type { PropsDaAba } from './useRascunhoDosParametros'

const EM_BRANCO = { dia: '', nome: '', uf: '', municipio: '', todoAno: true }

function NovoFeriado({ aoIncluir }: { aoIncluir: (feriado: FeriadoDefinido) => void }) {
  const [novo, setNovo] = useState(EM_BRANCO)
  const { dia, uf, todoAno } = novo
  const nome = novo.nome.trim()
  const municipio = novo.municipio.trim()
  // The button that calls this needs a valid date and a name that is not just spaces, so neither
  // is checked again.
  function incluir() {
    aoIncluir({
      dia: todoAno ? diaDeTodoAno(dia, nome) : dia,
      nome,
      ...(uf && { uf }),
      ...(uf && municipio && { municipio }),
    })
    setNovo(EM_BRANCO)
  }
  return (
    <div className="flex flex-col gap-2 rounded-lg border border-dashed border-slate-300 p-3">
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Dia">
          <CampoData value={dia} aoMudar={dia => setNovo({ ...novo, dia })} />
        </CampoForm>
        <CampoForm label="Nome do feriado">
          <CampoTexto maxLength={80} value={novo.nome} aoMudar={nome => setNovo({ ...novo, nome })} />
        </CampoForm>
        <CampoForm label="Estado">
          <SelecaoDaUf
            vazia="Em todo lugar"
            value={uf}
            onChange={({ target }) => setNovo({ ...novo, uf: target.value })}
          />
        </CampoForm>
        <CampoForm label="Só no município">
          <CampoTexto disabled={!uf} value={novo.municipio} aoMudar={municipio => setNovo({ ...novo, municipio })} />
        </CampoForm>
      </GradeDoFormulario>
      <div className="flex flex-wrap items-center justify-between gap-2">
        <LinhaDeMarcar checked={todoAno} aoMudar={todoAno => setNovo({ ...novo, todoAno })}>
          Repete todo ano
        </LinhaDeMarcar>
        <Botao variante="escritorio" disabled={!ehDiaIso(dia) || !nome} onClick={incluir}>
          Incluir o feriado
        </Botao>
      </div>
    </div>
  )
}

function quandoCai(dia: DiaDoFeriado, ano: number): string {
  const noAno = diaEMes(diaDoFeriadoNoAno(dia, ano)) || dia
  if (dia.startsWith('pascoa')) return `${noAno} em ${ano}, muda com a Páscoa`
  return ehDiaIso(dia) ? diaBr(dia) : `${noAno}, todo ano`
}

function resumoDo({ dia, uf, municipio }: FeriadoDefinido, ano: number, repetido: boolean): string {
  const onde = [municipio, uf].filter(Boolean).join('/') || 'em todo lugar'
  return `${quandoCai(dia, ano)} · ${onde}${repetido ? ' · já vale sozinho, pode remover' : ''}`
}

/**
 * repetidos holds positions in feriadosLocais, so it must be computed from that same array.
 * Holidays are also removed by position, which works even for two equal entries, and toSpliced
 * copies instead of changing the form's array.
 */
export function MinhaAgenda({
  form,
  mudar,
  ano,
  repetidos,
  avisosDosDias,
}: PropsDaAba & { ano: number; repetidos: readonly number[]; avisosDosDias: ReadonlyMap<Dia, string> }) {
  const { feriadosLocais = [], feriadosExtras = [] } = form
  // A non-working day is added through a Set and a sort, so a repeated day is stored once. The
  // date field's key is the length of that list: a new day changes it, and React mounts a fresh
  // field for the next one.
  return (
    <>
      {feriadosLocais.map((feriado, posicao) => (
        <CartaoDeLinha
          key={[posicao, feriado.dia].join()}
          titulo={feriado.nome || 'Feriado local'}
          resumo={resumoDo(feriado, ano, repetidos.includes(posicao))}
          acoes={<BotaoRemover onClick={() => mudar({ feriadosLocais: feriadosLocais.toSpliced(posicao, 1) })} />}
        />
      ))}
      {feriadosExtras.map(dia => (
        <CartaoDeLinha
          key={dia}
          titulo="Dia sem expediente"
          resumo={diaBr(dia)}
          acoes={
            <BotaoRemover onClick={() => mudar({ feriadosExtras: feriadosExtras.filter(outro => outro !== dia) })} />
          }
        >
          {avisosDosDias.has(dia) && <Aviso>{avisosDosDias.get(dia)}</Aviso>}
        </CartaoDeLinha>
      ))}
      <NovoFeriado aoIncluir={feriado => mudar({ feriadosLocais: [...feriadosLocais, feriado] })} />
      <CampoForm
        label="Incluir um dia sem expediente"
        hint="Vale para a empresa inteira, também nos vencimentos e nos prazos de pagamento."
        className="max-w-sm"
      >
        <CampoData
          key={feriadosExtras.length}
          aoCompletar={dia => dia && mudar({ feriadosExtras: [...new Set([...feriadosExtras, dia])].sort() })}
        />
      </CampoForm>
    </>
  )
}
