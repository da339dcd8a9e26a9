import { useMemo, useState } from 'react'
import type { ConvencaoDaBiblioteca } from '@/convencoes/tipos'
import { formatarData } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Janela } from '@/data/ui/janelas/Janela'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { casarTabelaComCargos, type FuncaoCasada } from '../cargos/salariosDosCargos'
import type { LinhaDeCargo } from './edicaoDosCargos'

interface Props {
  convencoes: readonly ConvencaoDaBiblioteca[]
  carregando: boolean
  erro: string | null
  linhas: readonly LinhaDeCargo[]
  salvando: boolean
  puxar: (convencao: ConvencaoDaBiblioteca, marcadas: readonly FuncaoCasada[]) => Promise<boolean>
  aoFechar: () => void
}

const textoDaConvencao = ({ nome, uf, vigenteDe }: ConvencaoDaBiblioteca) =>
  [nome, uf, `desde ${formatarData(vigenteDe)}`].filter(Boolean).join(' · ')

function comparacao({ existente, salarioAtualCentavos, centavos }: FuncaoCasada): string {
  if (!existente) return 'cargo novo'
  if (!salarioAtualCentavos) return 'hoje sem salário'
  return salarioAtualCentavos === centavos ? 'já está assim' : `hoje ${formatarCentavos(salarioAtualCentavos)}`
}

/** A tabela de pisos de uma convenção, para levar aos cargos as funções marcadas. */
export function PuxarDaConvencao({ convencoes, carregando, erro, linhas, salvando, puxar, aoFechar }: Props) {
  const [escolhida, setEscolhida] = useState('')
  const [marcadas, setMarcadas] = useState<ReadonlySet<number>>(new Set())
  const [busca, setBusca] = useState('')
  const comTabela = useMemo(() => convencoes.filter(c => c.tabelaDeFuncoes?.length), [convencoes])
  const convencao = comTabela.find(({ id }) => id === escolhida)
  const funcoes = useMemo(
    () =>
      casarTabelaComCargos(
        convencao?.tabelaDeFuncoes ?? [],
        linhas.map(({ cargo }) => cargo),
      ).map((funcao, lugar) => ({ funcao, lugar })),
    [convencao, linhas],
  )
  const achadas = buscarEOrdenar(funcoes, busca, ({ funcao }) => funcao.nome, { manterOrdemSemBusca: true })
  const todasMarcadas = achadas.length > 0 && achadas.every(({ lugar }) => marcadas.has(lugar))

  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    funcoes: !marcadas.size && 'Marque pelo menos uma função.',
  }))

  function marcar(lugares: readonly number[], sim: boolean) {
    const novas = new Set(marcadas)
    for (const lugar of lugares) {
      if (sim) novas.add(lugar)
      else novas.delete(lugar)
    }
    setMarcadas(novas)
  }

  async function aoPuxar() {
    if (!convencao || cobrarErros()) return
    const escolhidas = funcoes.filter(({ lugar }) => marcadas.has(lugar)).map(({ funcao }) => funcao)
    if (await puxar(convencao, escolhidas)) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      aoFechar={aoFechar}
      title="Puxar de uma convenção"
      principal={{
        rotulo: `Puxar e salvar ${marcadas.size}`,
        gravando: salvando,
        disabled: !convencao,
        aoClicar: aoPuxar,
      }}
    >
      {carregando && <Esqueleto linhas={3} altura="h-9" />}
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      {!carregando && !erro && comTabela.length === 0 && (
        <MensagemVazia message="Nenhuma convenção em vigor tem a tabela de funções. Escreva os salários direto na tabela de cargos." />
      )}
      {comTabela.length > 0 && (
        <CampoForm label="Convenção" hint="O piso vira o salário base, e o cargo guarda de qual convenção ele veio.">
          <Selecao
            value={escolhida}
            aoEscolher={valor => {
              setEscolhida(valor)
              setMarcadas(new Set())
              setBusca('')
            }}
            vazio="Escolha a convenção"
            opcoes={comTabela.map(c => ({ id: c.id, nome: textoDaConvencao(c) }))}
          />
        </CampoForm>
      )}
      {convencao && (
        <GrupoForm label="Funções" error={erros.funcoes} className="mt-4">
          <div className="mb-3 flex flex-wrap items-center gap-2" data-sem-aviso>
            <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar função…" />
            <Botao
              variante="secundario"
              onClick={() =>
                marcar(
                  achadas.map(({ lugar }) => lugar),
                  !todasMarcadas,
                )
              }
            >
              {todasMarcadas ? 'Desmarcar todas' : 'Marcar todas'}
            </Botao>
          </div>
          {achadas.length === 0 && (
            <MensagemVazia message={`Nenhuma função com “${busca}”.`} aoLimpar={() => setBusca('')} />
          )}
          <ul className="divide-y divide-slate-100">
            {achadas.map(({ funcao, lugar }) => (
              <li key={lugar} className="flex items-start gap-3">
                <LinhaDeMarcar
                  className="min-w-0 flex-1"
                  checked={marcadas.has(lugar)}
                  aoMudar={sim => marcar([lugar], sim)}
                  detalhe={comparacao(funcao)}
                >
                  {funcao.nome}
                </LinhaDeMarcar>
                <span className="py-2 text-right text-sm tabular-nums">
                  {formatarCentavos(funcao.centavos)}
                  {funcao.complemento && <span className="block text-xs text-slate-600">{funcao.complemento}</span>}
                </span>
              </li>
            ))}
          </ul>
        </GrupoForm>
      )}
    </Janela>
  )
}
