/*
 * Compares the scales for one posto and lets the user print the result or carry a scale into a
 * proposal. The raw choices come from the screen's filters, are reduced to a possible scenario,
 * and feed the form at once; a deferred copy feeds the calculation. Whatever describes or uses the
 * result, such as the summary, the printed paper and the proposal, reads that deferred copy, so
 * the words match the numbers on screen. Results are held back while the parameters they rest on
 * are loading or have failed.
 */
import { Printer, Scale } from 'lucide-react'
import { useDeferredValue, useMemo } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { useConvencoes } from '@/cadastro/parametros/useConvencoes'
import type { Empresa } from '@/cadastro/tipos'
import { localDoPosto } from '@/data/calendario/calendarioDoPosto'
import { proximaCompetencia } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { mesBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { abrirPapel } from '@/data/papel/abrir'
import { pluralizar } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useEmpresa } from '@/sessao/empresa'
import { marcaDaEmpresa } from '@/shell/identidade/marcaDaIdentidade'
import { useIdentidadeVisual } from '@/shell/identidade/useIdentidadeVisual'
import { useNavegar } from '@/shell/inicio/navegar'
import { mesesDoPrazo } from '../precos/viradasDaJornada'
import { CamposDoCenario } from './CamposDoCenario'
import { cenarioDoPosto, FUNCIONAMENTOS } from './cenarioDoPosto'
import type { OpcaoDeEscala } from './compararEscalas'
import { convencaoQueAcabou, convencoesDoLugar } from './convencaoNoPreco'
import { enderecoDaProposta, escalaParaAProposta } from './levarParaAProposta'
import { papelDaComparacao } from './papelDaComparacao'
import { LadoALado, PesoDeCadaEscala, PorQueADiferenca, ResumoDaComparacao, TabelaDePrecos } from './pecasDaComparacao'
import { CENARIO_DE_SEMPRE, type Cenario, cenarioPossivel, useComparacao } from './useComparacao'

const descreverHorario = ({ inicio, fim, funciona }: Cenario) =>
  `${inicio === fim ? '24 horas' : `das ${inicio} às ${fim}`}, ${FUNCIONAMENTOS[funciona].rotulo.toLowerCase()}`

/**
 * Puts the scenario into short phrases for the printed paper, in the order they are listed. It
 * expects the deferred scenario with the company and convention found from it; mixing in live
 * values would describe a different calculation.
 */
function textosDoCenario(cenario: Cenario, empresa: Empresa | undefined, convencao: string | undefined): string[] {
  // An entry that doesn't apply turns into false, empty or undefined and is dropped by the filter
  // below. The place joins just the parts that are filled, so a scenario with a UF alone gives
  // 'RJ' instead of '/RJ'.
  const textos = [
    cenario.funcao,
    descreverHorario(cenario),
    cenario.periculosidade && 'com periculosidade',
    cenario.insalubridade && `insalubridade de ${cenario.insalubridade}%`,
    cenario.armamento !== 'desarmado' && (cenario.armamento === 'armado' ? 'armado' : 'armamento não letal'),
    cenario.feriado ? 'trabalha nos feriados' : 'fecha nos feriados',
    cenario.intervalo && 'intervalo pago',
    [cenario.municipio, cenario.uf].filter(Boolean).join('/'),
    empresa?.nome,
    convencao,
    `contrato de ${mesBr(cenario.contrato)}, por ${pluralizar(mesesDoPrazo(cenario.prazo), 'mês', 'meses')}`,
  ]
  return textos.filter(texto => !!texto) as string[]
}

export function CompararEscalasPage() {
  const hoje = diaDeHoje()
  const navegar = useNavegar()
  const [endereco] = useParametrosDaUrl()
  const notify = useToast()
  const identidade = useIdentidadeVisual()
  const { pertenceEmpresa } = useEmpresa()
  const parametros = useParametrosDP()
  const { config } = parametros
  const biblioteca = useConvencoes()
  const { convencoes: todas } = biblioteca
  const { data: postos } = useCollection('postos')
  const { data: empresas } = useCollection('empresas')
  // Contracts start next month by default: on 2026-11-30 the slice gives '2026-11' and the result
  // is '2026-12'. The same month is handed to `cenarioPossivel` below.
  const mesQueVem = proximaCompetencia(hoje.slice(0, 7))
  const [lido, mudar] = useFiltrosDaTela<Cenario>({ ...CENARIO_DE_SEMPRE, contrato: mesQueVem })
  const { uf, municipio, convencao: pedida } = lido
  // Depends on the place and the requested convention rather than on the whole scenario, so typing
  // in another field doesn't rebuild the list. The CNPJs are normalised before they go into the
  // set, since a formatted and a bare number would otherwise count as different.
  const convencoes = useMemo(() => {
    const cnpjs = new Set(empresas.map(({ cnpj }) => limparDocumento(cnpj)))
    return convencoesDoLugar(todas, { uf, municipio, convencao: pedida }, hoje, cnpjs)
  }, [todas, empresas, uf, municipio, pedida, hoje])
  // What was read may no longer be possible, for instance a convention that isn't offered in the
  // place now selected, which is cleared here. The form and the calculation both start from this
  // version, never from `lido`.
  const cenario = useMemo(() => cenarioPossivel(lido, mesQueVem, convencoes), [lido, mesQueVem, convencoes])
  // A conta leva mais que uma tecla: quem digita não espera por ela, e o que se leva ou imprime é o que ela mostra.
  const comparado = useDeferredValue(cenario)
  const comparadas = useComparacao({ cenario: comparado, config, convencoes, hoje })
  // Sem a convenção escolhida, o salário seria o da empresa.
  const daConvencao = pedida ? biblioteca : null
  // The library's state counts only when a convention was asked for. The test is on `pedida`, not
  // on the cleaned scenario, because a library still loading may lack that convention and the
  // cleaned value would then be empty, ending the wait too soon.
  const erro = parametros.erro ?? daConvencao?.erro
  const carregando = parametros.carregando || !!daConvencao?.carregando
  // The hook above has to run on every render, so its result is discarded here instead of being
  // skipped there. Null also disables printing and carrying, which both check it first.
  const comparacoes = erro || carregando ? null : comparadas

  // These lookups use `comparado`, not `cenario`: during a quick edit the two differ, and a name
  // from the newer one would sit beside older prices.
  const postoEscolhido = postos.find(({ id }) => id === comparado.posto)
  const empresa = empresas.find(({ id }) => id === comparado.empresa)
  const convencao = convencoes.find(({ id }) => id === comparado.convencao)
  const convencaoAcabou = convencaoQueAcabou(convencao, hoje, 'escolhida')

  // Choosing no posto just clears the link and leaves the other fields as they are, so the user
  // can go on adjusting them.
  function escolherPosto(id: string) {
    const posto = postos.find(um => um.id === id)
    if (!posto) return mudar({ posto: '' })
    // Three fields have other names in the scenario and are taken out to be renamed below; the
    // rest share their names and are spread. The full convention list goes in, not the one
    // filtered by place, since the posto may be somewhere other than the place now on screen.
    const { horaInicio, horaFim, trabalhaNoFeriado, ...doPosto } = cenarioDoPosto(posto, localDoPosto(posto, config), {
      ...config,
      empresas,
      convencoes: todas,
    })
    const regime = empresas.find(uma => uma.id === doPosto.empresa)?.regimeTributario ?? ''
    // Hours are sent only when the posto has them, so a posto without readable hours keeps those
    // on screen. The function and the additionals behave alike, as `cenarioDoPosto` omits them
    // when unknown. Company and convention do arrive empty, which removes those of the previous
    // posto.
    mudar({
      posto: id,
      semEscalas: '',
      regime,
      feriado: trabalhaNoFeriado,
      ...doPosto,
      ...(horaInicio && { inicio: horaInicio }),
      ...(horaFim && { fim: horaFim }),
    })
  }

  // Carries the scale together with the scenario that priced it, and passes on the `proposta`
  // parameter of the current address.
  function levar(opcao: OpcaoDeEscala) {
    if (!comparacoes) return
    void navegar(enderecoDaProposta(escalaParaAProposta(opcao, comparado, comparacoes), endereco.get('proposta')))
  }

  function imprimir() {
    if (!comparacoes) return
    const papel = papelDaComparacao({
      comparacao: comparacoes.comparacao,
      posto: postoEscolhido?.nome ?? comparado.funcao,
      marca: marcaDaEmpresa(empresa, identidade),
      cenario: textosDoCenario(comparado, empresa, convencao?.nome),
    })
    // A returned text means the paper could not be opened, and it is shown as an error; no text
    // means there is nothing to report.
    const recado = abrirPapel(papel, 'a comparação de escalas')
    if (recado) notify(recado, 'error')
  }

  // The fields receive the live scenario while the results receive the deferred one. An inactive
  // company stays in the list if it is the one selected, otherwise its field would have no option
  // to show. The empty state appears only once loading is over, and the notice of an ended
  // convention gives way to the one saying the convention doesn't serve, since the price then
  // ignores it.
  return (
    <Pagina>
      <TituloDaPagina
        subtitulo="O mesmo posto em cada escala: quem cabe, quantas pessoas pede e qual custa menos. Nada fica gravado."
        acoes={
          comparacoes && (
            <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimir}>
              Imprimir
            </Botao>
          )
        }
      />
      <div className="grid items-start gap-4 lg:grid-cols-[20rem_minmax(0,1fr)]">
        {comparacoes && (
          <ResumoDaComparacao
            comparacao={comparacoes.comparacao}
            descricao={`${comparado.funcao}, ${descreverHorario(comparado)}`}
            aoLevar={levar}
          />
        )}
        <CamposDoCenario
          cenario={cenario}
          mudar={mudar}
          escolherPosto={escolherPosto}
          postos={postos.filter(({ empresaId }) => pertenceEmpresa(empresaId))}
          cargos={config.cargos.filter(({ ativo }) => ativo !== false)}
          empresas={empresas.filter(({ id, ativo }) => ativo !== false || id === cenario.empresa)}
          convencoes={convencoes}
        />
        {erro ? (
          <ErroComTentar mensagem={erro} />
        ) : comparacoes ? (
          <div className="flex min-w-0 flex-col gap-4">
            {comparacoes.comparacao.pendencias.map(({ oQueFalta, onde }) => (
              <Aviso key={oQueFalta}>
                {oQueFalta} <span className="text-amber-900">{onde}</span>
              </Aviso>
            ))}
            {comparacoes.convencaoNaoServe && (
              <Aviso>{comparacoes.convencaoNaoServe} O preço usa os salários da empresa.</Aviso>
            )}
            {convencaoAcabou && !comparacoes.convencaoNaoServe && <Aviso>{convencaoAcabou}</Aviso>}
            <LadoALado comparacao={comparacoes.comparacao} aoLevar={levar} />
            <PorQueADiferenca porque={comparacoes.comparacao.porque} />
            <PesoDeCadaEscala escalas={comparacoes.comparacao.escalas} />
            {comparacoes.porConvencao.length > 1 && (
              <TabelaDePrecos titulo="Em cada convenção" alternativas={comparacoes.porConvencao} />
            )}
            <TabelaDePrecos titulo="Em cada regime tributário" alternativas={comparacoes.porRegime} />
            {comparacoes.comparacao.avisosDosParametros.map(texto => (
              <Aviso key={texto}>{texto}</Aviso>
            ))}
          </div>
        ) : (
          !carregando && (
            <Painel>
              <Vazio
                icone={<Scale />}
                titulo="Escolha o posto ou a função"
                dica="A conta aparece aqui, e muda a cada escolha."
              />
            </Painel>
          )
        )}
      </div>
    </Pagina>
  )
}
