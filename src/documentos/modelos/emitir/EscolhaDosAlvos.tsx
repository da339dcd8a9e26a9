import { useMemo, useState } from 'react'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { filtrarPorValores, opcoesDosValores } from '@/data/ui/listas/opcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { AlvoDoModelo } from '../modelo'
import type { CandidatoDaEmissao } from './candidatosDoAlvo'

interface Props {
  alvo: Exclude<AlvoDoModelo, 'nenhum'>
  candidatos: readonly CandidatoDaEmissao[]
  escolhidos: ReadonlySet<string>
  escolher: (ids: ReadonlySet<string>) => void
}

const RECORTES = [
  ['empresa', 'Empresa'],
  ['cliente', 'Cliente'],
  ['posto', 'Posto'],
  ['funcao', 'Função'],
  ['situacao', 'Situação'],
] as const

const NOMES = {
  colaborador: ['pessoa', 'pessoas'],
  cliente: ['cliente', 'clientes'],
  posto: ['posto', 'postos'],
  contrato: ['contrato', 'contratos'],
} as const

/** Quem saiu da empresa está na lista, mas só para quem o procura. */
const DE_SEMPRE = { colaborador: 'Trabalhando', cliente: 'Ativo', posto: 'Ativo', contrato: 'Ativo' } as const

export function EscolhaDosAlvos({ alvo, candidatos, escolhidos, escolher }: Props) {
  const semFiltros = { busca: '', empresa: '', cliente: '', posto: '', funcao: '', situacao: DE_SEMPRE[alvo] as string }
  const [filtros, setFiltros] = useState(semFiltros)
  const mudar = (mudanca: Partial<typeof semFiltros>) => setFiltros(antes => ({ ...antes, ...mudanca }))
  const opcoes = useMemo(
    () => RECORTES.map(([campo, rotulo]) => ({ campo, rotulo, opcoes: opcoesDosValores(candidatos, c => c[campo]) })),
    [candidatos],
  )
  const visiveis = useMemo(
    () =>
      buscarEOrdenar(
        filtrarPorValores(
          candidatos,
          RECORTES.map(([campo]) => ({ valor: filtros[campo], de: c => c[campo] })),
        ),
        filtros.busca,
        ({ nome }) => nome,
        { extraDe: ({ detalhe }) => detalhe, manterOrdemSemBusca: true },
      ),
    [candidatos, filtros],
  )
  const marcar = (ids: readonly string[], marcado: boolean) => {
    const novos = new Set(escolhidos)
    for (const id of ids) {
      if (marcado) novos.add(id)
      else novos.delete(id)
    }
    escolher(novos)
  }
  const todosMarcados = visiveis.length > 0 && visiveis.every(({ id }) => escolhidos.has(id))
  return (
    <div data-sem-aviso className="flex flex-col gap-2">
      <FiltrosDaLista
        busca={<CaixaDeBusca valor={filtros.busca} onChange={busca => mudar({ busca })} placeholder="Buscar" />}
        filtros={opcoes.map(({ campo, ...filtro }) => ({
          ...filtro,
          valor: filtros[campo],
          onChange: valor => mudar({ [campo]: valor }),
        }))}
        mostrando={visiveis.length}
        total={candidatos.length}
        nomeDoItem={NOMES[alvo]}
        onLimpar={() => setFiltros({ ...semFiltros, situacao: '' })}
      >
        <Botao
          variante="secundario"
          disabled={!visiveis.length}
          onClick={() =>
            marcar(
              visiveis.map(({ id }) => id),
              !todosMarcados,
            )
          }
        >
          {todosMarcados ? 'Desmarcar estes' : 'Marcar estes'}
        </Botao>
      </FiltrosDaLista>
      <div className="max-h-72 overflow-y-auto rounded-lg border border-slate-200 px-3">
        <ListaLonga itens={visiveis} idDe={({ id }) => id} alturaDoItem={52}>
          {({ id, nome, detalhe }) => (
            <LinhaDeMarcar checked={escolhidos.has(id)} onChange={marcado => marcar([id], marcado)} detalhe={detalhe}>
              {nome}
            </LinhaDeMarcar>
          )}
        </ListaLonga>
        {visiveis.length === 0 && <MensagemVazia message="Ninguém com estes filtros." />}
      </div>
    </div>
  )
}
