/*
 * Lists the recurring bill models of the selected company and opens the windows that create, edit
 * or readjust them. The models come from useContasFixas, are filtered and sorted on each render,
 * and the same reading yields the next due date of each. Row marks choose what the readjustment
 * receives, and a single state value decides which window is open. Permissions hide the actions
 * the user may not take.
 */
import { Plus } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { diaBr, mesBr } from '@/data/calendario/textos'
import { passaNaEmpresa } from '@/data/empresa/escopo'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { CaixaDaLinha } from '@/data/ui/listas/CaixaDaLinha'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { useMarcados } from '@/data/ui/listas/useMarcados'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { atorPode } from '@/sessao/permissoes/ator'
import { AvisoItensSemEmpresa } from '../entreEmpresas/AvisoItensSemEmpresa'
import { valorDoDestino } from '../pagar/destinos'
import { useCadastrosDasDespesas } from '../pagar/useCadastrosDasDespesas'
import { apagarModelo, lancarAgora, ligarOuDesligar } from './acoes'
import { FormularioDaContaFixa } from './FormularioDaContaFixa'
import { JanelaDoReajuste } from './JanelaDoReajuste'
import { previstasDasContasFixas } from './mesesDaContaFixa'
import { periodicidadeEmTexto } from './modelo'
import type { ContaFixa } from './tipos'
import { useContasFixas } from './useContasFixas'

/**
 * Returns a check rather than an answer, so one hook call serves several actions. With no user
 * loaded, each check is false.
 */
function usePode() {
  const { ator } = useAuth()
  return (acao: 'inserir' | 'editar' | 'excluir') => !!ator && atorPode(ator, acao)
}

/**
 * Launching has its own useGravacao, so the button's disabled state and its text follow the launch
 * and not the menu's writes.
 */
function AcoesDoModelo({ conta, editar }: { conta: ContaFixa; editar: () => void }) {
  const pode = usePode()
  const { gravar } = useGravacao()
  const lancamento = useGravacao()
  const { config } = useParametrosDP()

  // A missing permission leaves false in the array, which the filter removes; with no items left
  // the menu is not drawn. Only ativo === false counts as switched off, so a model without that
  // field is offered Desligar.
  const itens = [
    pode('editar') && { id: 'editar', rotulo: 'Editar', aoClicar: editar },
    pode('editar') && {
      id: 'ligar',
      rotulo: conta.ativo === false ? 'Religar' : 'Desligar',
      aoClicar: () => gravar(() => ligarOuDesligar(conta), '', 'ligar'),
    },
    pode('excluir') && {
      id: 'apagar',
      rotulo: 'Apagar',
      perigo: true,
      aoClicar: () => gravar(() => apagarModelo(conta), '', 'apagar'),
    },
  ].filter(item => !!item)
  return (
    <div className="flex items-center justify-end gap-1.5">
      {pode('inserir') && (
        <Botao
          variante="escritorio"
          disabled={lancamento.gravando}
          onClick={() => lancamento.gravar(() => lancarAgora(conta, config))}
        >
          {lancamento.gravando ? 'Lançando…' : 'Lançar agora'}
        </Botao>
      )}
      {itens.length > 0 && (
        <MenuDeAcoes
          variante="fantasma"
          rotulo="Mais"
          rotuloAcessivel={`Mais ações de ${conta.descricao}`}
          itens={itens}
        />
      )}
    </div>
  )
}

export function ContasRecorrentes({ abas }: { abas?: ReactNode }) {
  const pode = usePode()
  const { empresaSelecionada } = useEmpresa()
  const leitura = useContasFixas(hoje())
  const { categoriaDe, nomeDoDestino, leitura: dosCadastros } = useCadastrosDasDespesas()
  const marcados = useMarcados()
  // One value covers all cases: undefined is closed, 'nova' an empty form, 'reajuste' the
  // readjustment, and a model the form that edits it. Two windows can therefore never be open
  // together.
  const [janela, setJanela] = useState<ContaFixa | 'nova' | 'reajuste'>()
  const fechar = () => setJanela(undefined)

  // The filter creates a new array, so the in-place sort does not reorder the array held by the
  // reading.
  const contas = leitura.contas
    .filter(conta => passaNaEmpresa(leitura.empresaDe(conta), empresaSelecionada))
    .sort((a, b) => compararTexto(a.descricao, b.descricao))
  // Taken from the filtered list: a model marked earlier but hidden by the company now selected
  // does not enter the readjustment.
  const marcadas = contas.filter(({ id }) => marcados.ids.has(id))
  // A Map keeps the last value set for a key, so reversing makes the first forecast of each bill
  // win. Given 10 May then 10 June for one bill, June is set first and May replaces it. The
  // reverse acts on the array made by map, not on the source.
  const proximas = new Map(
    previstasDasContasFixas(leitura)
      .map(uma => [uma.conta.id, uma.vencimento] as const)
      .reverse(),
  )

  // Used when nomeDoDestino finds no name. The posto is tested before the centro de custo, and a
  // bill with neither belongs to the general structure.
  const semNome = ({ postoId, centroCustoId }: ContaFixa): string => {
    if (postoId) return seNaoVeio('postos', 'Posto removido', dosCadastros)
    return centroCustoId ? seNaoVeio('centros_custo', 'Setor removido', dosCadastros) : 'Estrutura geral'
  }

  const colunas: Coluna<ContaFixa>[] = [
    {
      key: 'conta',
      header: 'Conta',
      cede: { peso: 2, minimoPx: 180 },
      // The checkbox needs the same permission as the readjustment button, the only use made of
      // the marks here.
      render: ({ id, descricao, fornecedorNome }) => (
        <div className="flex items-center gap-2.5">
          {pode('editar') && <CaixaDaLinha rotulo={`Escolher ${descricao}`} {...marcados.marca(id)} />}
          <div className="min-w-0 font-medium whitespace-normal">
            <ComApoio apoio={[fornecedorNome]}>{descricao}</ComApoio>
          </div>
        </div>
      ),
    },
    {
      key: 'classificacao',
      header: 'Classificação',
      cede: { peso: 1, minimoPx: 140 },
      render: conta => (
        <ComApoio apoio={[nomeDoDestino(valorDoDestino(conta)) ?? semNome(conta)]}>
          {categoriaDe(conta) || 'Sem categoria'}
        </ComApoio>
      ),
    },
    {
      key: 'quando',
      header: 'Quando',
      render: ({ periodicidadeMeses, diaVencimento, vigenciaFim }) => (
        <ComApoio apoio={[vigenciaFim && `até ${mesBr(vigenciaFim)}`]}>
          {periodicidadeEmTexto(periodicidadeMeses)}, dia {diaVencimento}
        </ComApoio>
      ),
    },
    {
      key: 'valor',
      header: 'Valor',
      align: 'right',
      render: ({ valorCentavos, valorEstimado, reajustadoEm }) => (
        <ComApoio apoio={[valorEstimado && 'estimado', reajustadoEm && `reajustado em ${diaBr(reajustadoEm)}`]}>
          {formatarCentavos(valorCentavos)}
        </ComApoio>
      ),
    },
    {
      key: 'proxima',
      header: 'Próxima prevista',
      // The switched-off test comes first, so such a model shows its badge even if proximas holds
      // a date for it.
      render: ({ id, ativo }) => (ativo === false ? <Selo>Desligada</Selo> : diaBr(proximas.get(id)) || '—'),
    },
    {
      key: 'acoes',
      header: <span className="sr-only">Ações</span>,
      align: 'right',
      render: conta => <AcoesDoModelo conta={conta} editar={() => setJanela(conta)} />,
    },
  ]

  // The button depends on marcadas, not on the raw marks, so marks hidden by the company filter do
  // not enable it.
  const acoes = (
    <>
      {pode('editar') && (
        <Botao variante="secundario" disabled={!marcadas.length} onClick={() => setJanela('reajuste')}>
          Reajustar as escolhidas
        </Botao>
      )}
      {pode('inserir') && (
        <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setJanela('nova')}>
          Nova conta recorrente
        </Botao>
      )}
    </>
  )
  // The window test checks 'reajuste' first, which leaves only 'nova' or a model for the form;
  // 'nova' becomes undefined, and that is how the form knows it is creating. The company warning
  // counts only the models already filtered.
  return (
    <>
      <TituloDaPagina
        subtitulo="Cada modelo vira uma conta a pagar quando o mês dele chega, e até lá conta na previsão do caixa."
        acoes={acoes}
      />
      {abas}
      <AvisoItensSemEmpresa
        itens={contas.map(conta => ({ empresaId: leitura.empresaDe(conta) }))}
        oque="contas recorrentes"
      />
      {leitura.carregando ? (
        <Esqueleto linhas={6} altura="h-12" />
      ) : (
        <DataTable
          noEndereco
          columns={colunas}
          data={contas}
          getRowId={({ id }) => id}
          emptyMessage="Nenhuma conta se repete ainda. Cadastre o aluguel, a luz e o que mais vence todo mês."
        />
      )}
      {janela === 'reajuste' ? (
        <JanelaDoReajuste contas={marcadas} deixarMarcadas={marcados.definir} aoFechar={fechar} />
      ) : (
        janela && <FormularioDaContaFixa conta={janela === 'nova' ? undefined : janela} aoFechar={fechar} />
      )}
    </>
  )
}
