import { useState } from 'react'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import { SelecaoComBusca } from '@/data/ui/formulario/Selecao'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { usuarioAtual } from '@/sessao/atual'
import { motivoDoErro } from '@/sessao/erros/frases'
import { postosAtivos } from '../jornada/situacaoDoPosto'
import type { Posto, ValorDoExtraNaTabela } from '../tipos'
import {
  chaveDoValorDoExtra,
  type FormularioDoValorDoExtra,
  validarValorDoExtra,
  valorParaGravar,
} from './valorDoExtra'

const OUTRA = '__outra__'
const NIVEIS = [
  { valor: 'geral', rotulo: 'Tabela geral' },
  { valor: 'posto', rotulo: 'Só num posto' },
] as const

interface Props {
  /** Sem id, é uma linha nova. */
  linha: Partial<ValorDoExtraNaTabela>
  tabela: readonly ValorDoExtraNaTabela[]
  postos: readonly Posto[]
  funcoes: readonly string[]
  nomeDoPosto: (posto: Posto) => string
  aoFechar: () => void
}

export function JanelaDoValor({ linha, tabela, postos, funcoes, nomeDoPosto, aoFechar }: Props) {
  const notify = useToast()
  const {
    form,
    salvo,
    mudar: setForm,
  } = useRascunho<FormularioDoValorDoExtra>(() => ({
    id: linha.id,
    nivel: linha.postoId ? 'posto' : 'geral',
    postoId: linha.postoId ?? '',
    funcao: linha.funcao ?? '',
    valorCentavos: linha.valorCentavos ?? 0,
    ativo: linha.ativo !== false,
  }))
  const [digitando, setDigitando] = useState(!!form.funcao && !funcoes.includes(form.funcao))
  const [salvando, setSalvando] = useState(false)
  const mudar = (mudanca: Partial<FormularioDoValorDoExtra>) => setForm({ ...form, ...mudanca })

  function escolherFuncao(escolhida: string) {
    setDigitando(escolhida === OUTRA)
    mudar({ funcao: escolhida === OUTRA ? '' : escolhida })
  }

  async function salvar() {
    const problema = validarValorDoExtra(form, tabela)
    if (problema) return notify(problema, 'error')
    const novo = valorParaGravar(form)
    const id = form.id ?? chaveDoValorDoExtra(novo.postoId, novo.funcao)
    setSalvando(true)
    try {
      await gravarEdicao('extras_tabela', id, form.id ? valorParaGravar(salvo) : {}, novo, {
        criar: !form.id,
        sempre: { por: usuarioAtual()?.nome || null },
      })
      notify('Valor gravado.', 'success')
      aoFechar()
    } catch (erro) {
      notify(`Não gravou: ${motivoDoErro(erro)}. Tente de novo.`, 'error')
      setSalvando(false)
    }
  }

  return (
    <Janela
      open
      salvando={salvando}
      onClose={aoFechar}
      title={linha.id ? 'Editar o valor' : 'Novo valor'}
      footer={<RodapeDoFormulario salvando={salvando} rotulo="Gravar o valor" aoSalvar={salvar} />}
    >
      <div className="flex flex-col gap-4">
        <Segmentos rotulo="Onde vale" valor={form.nivel} opcoes={NIVEIS} onChange={nivel => mudar({ nivel })} />
        {form.nivel === 'posto' && (
          <CampoForm label="Posto" required hint="Neste posto, vale mais que a tabela geral.">
            <SelecaoComBusca value={form.postoId} aoEscolher={postoId => mudar({ postoId })}>
              <option value="">Escolha…</option>
              {postosAtivos(postos, linha.postoId).map(posto => (
                <option key={posto.id} value={posto.id}>
                  {nomeDoPosto(posto)}
                </option>
              ))}
            </SelecaoComBusca>
          </CampoForm>
        )}
        <CampoForm label="Função" required>
          <SelecaoComBusca value={digitando ? OUTRA : form.funcao} ordenar={false} aoEscolher={escolherFuncao}>
            <option value="">Escolha…</option>
            {funcoes.map(funcao => (
              <option key={funcao} value={funcao}>
                {funcao}
              </option>
            ))}
            <option value={OUTRA}>Outra função…</option>
          </SelecaoComBusca>
        </CampoForm>
        {digitando && (
          <CampoForm label="Nome da função" required>
            <CampoTexto value={form.funcao} maxLength={80} aoMudar={funcao => mudar({ funcao })} />
          </CampoForm>
        )}
        <CampoForm label="Valor da diária" required hint="Os extras já lançados com valor não mudam.">
          <CampoDinheiro valueCents={form.valorCentavos} onChangeCents={valorCentavos => mudar({ valorCentavos })} />
        </CampoForm>
        <LinhaDeMarcar
          checked={form.ativo}
          onChange={ativo => mudar({ ativo })}
          detalhe="Desmarcada, a linha fica guardada e não conta."
        >
          Em uso
        </LinhaDeMarcar>
      </div>
    </Janela>
  )
}
