/*
 * Links payable entries that carry only a typed name to a supplier record. The user marks the
 * names that belong together and then picks an existing supplier or leaves the choice on a new
 * one. That choice decides the path: ligarLancamentos for an existing supplier,
 * unificarLancamentos with a company name for a new one. Both receive the selected company and
 * give back the count shown in the final message.
 */
import { useState } from 'react'
import { comPontoFinal, pluralizar } from '@/data/texto/basico'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { useEmpresa } from '@/sessao/empresa'
import { ligarLancamentos, unificarLancamentos } from './gravarFornecedor'
import type { NomeSolto } from './listaDeFornecedores'
import { SeletorDeFornecedor } from './SeletorDeFornecedor'
import type { Fornecedor } from './tipos'

/**
 * Limits how many names are drawn at once. With 73 matches, 50 are listed and the last line says
 * that 23 more need the search.
 */
const A_VISTA = 50

interface Props {
  soltos: readonly NomeSolto[]
  fornecedores: readonly Fornecedor[]
  aoFechar: () => void
}

export function JanelaDosNomesSoltos({ soltos, fornecedores, aoFechar }: Props) {
  const { empresaSelecionada } = useEmpresa()
  const [busca, setBusca] = useState('')
  // Marks are kept by name and apart from the search, so a marked name that the search hides is
  // still linked on save.
  const [marcados, setMarcados] = useState<string[]>([])
  const [fornecedor, setFornecedor] = useState<Fornecedor>()
  // Undefined until the user types, which is different from a field the user has emptied.
  const [digitado, setDigitado] = useState<string>()
  // Suggests the first marked name until something is typed. From then on the typed text wins,
  // even when cleared, so the suggestion does not come back over it.
  const nomeNovo = digitado ?? marcados[0] ?? ''
  const achados = soltos.filter(({ nome }) => textoCasa(busca, nome))

  // The company name is required only when no supplier is picked, matching the field's visibility.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    marcados: !marcados.length && 'Marque ao menos um nome.',
    nome: !fornecedor && !nomeNovo.trim() && 'Informe a razão social.',
  }))

  // Stops without a message when validation fails. For a new supplier the name is trimmed first,
  // so the saved name and the message agree.
  async function fazer() {
    if (cobrarErros()) return
    if (fornecedor)
      return `${pluralizar(await ligarLancamentos(fornecedor, marcados, empresaSelecionada), 'lançamento ligado', 'lançamentos ligados')} a ${comPontoFinal(fornecedor.nome)}`
    const nome = nomeNovo.trim()
    const quantos = await unificarLancamentos(nome, marcados, empresaSelecionada)
    return `${nome}: ${pluralizar(quantos, 'lançamento unificado', 'lançamentos unificados')}.`
  }

  return (
    <JanelaDeAcao
      title="Ligar lançamentos ao cadastro"
      subtitulo="Marque os nomes que são do mesmo fornecedor."
      aoFechar={aoFechar}
      principal={
        fornecedor
          ? { rotulo: 'Ligar os lançamentos', oQueSeFazia: 'ligar os lançamentos', fazer }
          : { rotulo: 'Cadastrar e unificar', oQueSeFazia: 'unificar', fazer }
      }
    >
      <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar o nome…" />
      <GrupoForm label="Nomes nos lançamentos" required error={erros.marcados}>
        <div className="max-h-64 overflow-y-auto">
          {achados.slice(0, A_VISTA).map(({ nome, quantas }) => (
            <LinhaDeMarcar
              key={nome}
              checked={marcados.includes(nome)}
              detalhe={pluralizar(quantas, 'lançamento', 'lançamentos')}
              aoMudar={marcado => setMarcados(marcado ? [...marcados, nome] : marcados.filter(outro => outro !== nome))}
            >
              {nome}
            </LinhaDeMarcar>
          ))}
          {achados.length > A_VISTA && <p className="py-2 text-xs">E mais {achados.length - A_VISTA}: use a busca.</p>}
        </div>
      </GrupoForm>
      <CampoForm label="De quem são" hint="A conta em aberto que já estava aprovada volta para a fila de aprovação.">
        <SeletorDeFornecedor
          fornecedores={fornecedores}
          value={fornecedor?.id ?? ''}
          vazio="De um fornecedor novo"
          aoMudar={setFornecedor}
        />
      </CampoForm>
      {!fornecedor && (
        <CampoForm label="Razão social" required error={erros.nome}>
          <CampoTexto maxLength={200} value={nomeNovo} aoMudar={setDigitado} />
        </CampoForm>
      )}
    </JanelaDeAcao>
  )
}
