import { useEffect, useRef, useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { gravarEdicao } from '@/data/gravacao/edicao'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { porCampo } from '@/data/ui/formulario/errosPorCampo'
import { FormularioEmJanela } from '@/data/ui/formulario/FormularioEmJanela'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { RodapeDoFormulario } from '@/data/ui/formulario/RodapeDoFormulario'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { postosAtivos } from '@/escalas/jornada/situacaoDoPosto'
import { useAuth } from '@/sessao/contexto'
import { ativosComMesmaSerie, type BemComMesmaSerie } from '../../bens/codigos'
import { acharTipoDoCatalogo, camposDoTipo } from '../../bens/fichaTecnica'
import { ehMaterialDeConsumo, nomeOficialDoTipo } from '../../bens/nomesDeTipo'
import { cadastraBens } from '../../bens/quemGravaBens'
import { lugarAlmoxarifado, rotulosDaCriticidade, rotulosDaPropriedade } from '../../bens/vocabulario'
import { useLugaresDoAlmox } from '../../dados/useLugaresDoAlmox'
import { CampoQuantidade } from '../../itens/CampoQuantidade'
import type { Ativo, LugarDoBem } from '../../tipos'
import { FotosDoBem } from '../fotos/FotosDoBem'
import type { FotoPreparada } from '../fotos/prepararFoto'
import { type BemComAnexos, enviarArquivos, type TarefaDeEnvio } from './anexos'
import { CamposDoTipo } from './CamposDoTipo'
import { cadastrarBens } from './cadastrarBens'
import { DocumentosDoBem } from './DocumentosDoBem'
import {
  camposDoAtivo,
  especificacoesDoBem,
  type FormularioDoBem,
  lerSeries,
  MAIS_BENS_POR_VEZ,
  pendenciasDoCadastro,
  valoresDoFormulario,
} from './formularioDoBem'
import { useTiposDeBem } from './useTiposDeBem'

export interface BensNovos {
  ids: readonly string[]
  imprimirEtiquetas: boolean
}

interface Props {
  /** Nulo para cadastrar. */
  bem: Ativo | null
  /** Um bem igual, de que o novo parte, já sem o que é só daquele. */
  copiaDe?: Ativo
  aoFechar: () => void
  aoCadastrar?: (novos: BensNovos) => void
}

/** Os arquivos que não subiram; os bens já estão gravados. */
interface EnvioPendente {
  ativos: readonly BemComAnexos[]
  tarefas: readonly TarefaDeEnvio[]
  concluir: () => string
}

type CampoDeTexto = {
  [C in keyof FormularioDoBem]: string extends FormularioDoBem[C] ? C : never
}[keyof FormularioDoBem]

export function JanelaDoBem({ bem, copiaDe, aoFechar, aoCadastrar }: Props) {
  const { ator } = useAuth()
  const notificar = useToast()
  const { data: acervo, loading } = useCollection('ativos')
  const { postos, clientes, postoPorId } = useLugaresDoAlmox()
  const { nomes, catalogo, camposExtras, consumo } = useTiposDeBem()
  const modelo = bem ?? copiaDe ?? null
  const { form, mudar, alterado, salvo } = useRascunho(() => ({
    ...valoresDoFormulario(modelo),
    especificacoes: especificacoesDoBem(
      modelo,
      camposDoTipo(acharTipoDoCatalogo(modelo?.categoria, catalogo), camposExtras),
    ),
    quantidade: 1,
    textoSeries: '',
  }))
  const [fotos, setFotos] = useState<readonly FotoPreparada[]>([])
  const [documentos, setDocumentos] = useState<readonly TarefaDeEnvio[]>([])
  const [imprimirEtiquetas, setImprimir] = useState(true)
  const [iguais, setIguais] = useState<readonly BemComMesmaSerie<Ativo>[]>([])
  const [pendente, setPendente] = useState<EnvioPendente | null>(null)
  const [preparando, setPreparando] = useState(false)
  const [passo, setPasso] = useState('')
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({
    frase: falha =>
      `Não consegui ${bem ? 'salvar' : 'cadastrar'}: ${(falha instanceof Error && falha.message.replace(/\.$/, '')) || 'falha ao gravar'}. Nada mudou; tente de novo.`,
    mostrarErro: setErro,
  })

  const categoria = nomeOficialDoTipo(form.categoria, nomes)
  const tipo = acharTipoDoCatalogo(categoria, catalogo)
  const campos = camposDoTipo(tipo, camposExtras)
  const { quantidade } = form
  const { erros, cobrarErros } = useErrosDoFormulario(() =>
    porCampo(
      pendenciasDoCadastro(form, {
        categoria,
        consumo: ehMaterialDeConsumo(categoria, consumo),
        editando: !!bem,
        quantidade,
        textoSeries: form.textoSeries,
        agoraISO: hoje(),
      }),
    ),
  )

  const fotosAoSair = useRef(fotos)
  useEffect(() => {
    fotosAoSair.current = fotos
  }, [fotos])
  useEffect(
    () => () => {
      for (const { url } of fotosAoSair.current) URL.revokeObjectURL(url)
    },
    [],
  )

  const series = lerSeries(form.textoSeries, quantidade).series
  function acharIguais(): readonly BemComMesmaSerie<Ativo>[] {
    if (bem) return []
    if (quantidade === 1) return ativosComMesmaSerie(acervo, form)
    return series.map(serie => ativosComMesmaSerie(acervo, { serie })).find(achados => achados.length) ?? []
  }

  /** Nula quando algum arquivo não subiu: a janela fica aberta para tentar de novo. */
  async function subirArquivos(envio: EnvioPendente): Promise<string | null> {
    const { ativos, tarefas, concluir } = envio
    const { falhas, motivo } = await enviarArquivos({ ativos, tarefas, autor: ator, aoAndar: setPasso })
    setPendente(falhas.length ? { ...envio, tarefas: falhas } : null)
    if (!falhas.length) return concluir()
    setErro(motivo)
    return null
  }

  async function salvarNovos(tarefas: readonly TarefaDeEnvio[]): Promise<string | null> {
    const posto = form.destinoTipo === 'posto' ? postoPorId.get(form.destinoId) : undefined
    const destino: LugarDoBem = posto ? { tipo: 'posto', id: posto.id, nome: posto.nome } : lugarAlmoxarifado
    const clienteId = posto?.clienteId || null
    const dados = camposDoAtivo(form, categoria, form.especificacoes, campos)
    const { ids, numero, parou } = await cadastrarBens({
      dados,
      quantidade,
      series,
      destino,
      clienteId,
      autor: ator,
      aoAndar: setPasso,
    })
    if (parou) notificar(`Entraram ${ids.length} de ${quantidade}. O resto não foi gravado: ${parou}.`, 'error')
    return subirArquivos({
      ativos: ids.map(id => ({ id, clienteId })),
      tarefas,
      concluir() {
        aoCadastrar?.({ ids, imprimirEtiquetas })
        return ids.length === 1 ? `${numero} cadastrado.` : `${ids.length} bens cadastrados, a partir de ${numero}.`
      },
    })
  }

  async function salvarEdicao(ativo: Ativo, tarefas: readonly TarefaDeEnvio[]): Promise<string | null> {
    setPasso('Salvando…')
    const camposAntes = camposDoTipo(acharTipoDoCatalogo(ativo.categoria, catalogo), camposExtras)
    await gravarEdicao(
      'ativos',
      ativo.id,
      camposDoAtivo(salvo, ativo.categoria, salvo.especificacoes, camposAntes),
      camposDoAtivo(form, categoria, form.especificacoes, campos),
    )
    const ativos = [{ id: ativo.id, clienteId: ativo.clienteId ?? null }]
    return subirArquivos({ ativos, tarefas, concluir: () => 'Bem atualizado.' })
  }

  async function agir(fazer: () => Promise<string | null>) {
    const feito = await gravar(() => fazer().finally(() => setPasso('')))
    if (feito) aoFechar()
  }

  async function salvarCadastro(forcar = false) {
    setErro('')
    setIguais([])
    if (cobrarErros()) return
    const repetidos = forcar ? [] : acharIguais()
    if (repetidos.length) return setIguais(repetidos)
    const tarefas = [
      ...fotos.map(({ arquivo, miniatura }): TarefaDeEnvio => ({ arquivo, tipo: 'foto', mini: miniatura })),
      ...documentos,
    ]
    await agir(() => (bem ? salvarEdicao(bem, tarefas) : salvarNovos(tarefas)))
  }

  const trocar = (mudanca: Partial<typeof form>) => mudar(atual => ({ ...atual, ...mudanca }))
  const texto = (campo: CampoDeTexto, maxLength = 120) => ({
    value: form[campo],
    maxLength,
    autoComplete: 'off',
    aoMudar: (novo: string) => trocar({ [campo]: novo }),
  })
  const ehLinha = categoria.toLowerCase().includes('linha') || !!form.numeroLinha
  const postosAbertos = postosAtivos(postos, form.destinoId)
  const novo = !bem

  return (
    <FormularioEmJanela
      tipo={bem ? bem.patrimonio : undefined}
      titulo={bem ? `Editar ${bem.categoria}` : 'Cadastrar bem'}
      alterada={alterado || fotos.length + documentos.length > 0}
      salvando={gravando}
      aoFechar={aoFechar}
      secoes={[
        { id: 'oque', titulo: 'O que é' },
        { id: 'identificacao', titulo: 'Identificação' },
        ...(novo ? [{ id: 'lugar', titulo: 'Onde entra' }] : []),
        { id: 'compra', titulo: 'Compra e garantia' },
        { id: 'arquivos', titulo: 'Fotos e documentos' },
      ]}
      rodape={
        pendente ? (
          <RodapeDoFormulario
            salvando={gravando}
            rotulo="Enviar os arquivos de novo"
            emCurso={passo || undefined}
            aoSalvar={() => agir(() => subirArquivos(pendente))}
          />
        ) : (
          <RodapeDoFormulario
            salvando={gravando}
            podeSalvar={!!ator && cadastraBens(ator) && !loading && !preparando}
            rotulo={novo ? 'Cadastrar' : 'Salvar'}
            emCurso={passo || undefined}
            aoSalvar={() => salvarCadastro()}
          />
        )
      }
    >
      {erro && (
        <Aviso gravidade="impede" papel="alert">
          {pendente
            ? `${novo ? 'O cadastro está feito' : 'O bem está salvo'}, mas nem todo arquivo subiu. ${erro}`
            : erro}
        </Aviso>
      )}
      <SecaoDoFormulario id="oque" titulo="O que é">
        <GradeDoFormulario>
          <CampoForm label="Tipo" required error={erros.categoria}>
            <BuscaComSugestoes
              rotulo="Tipo"
              placeholder="Rádio HT, câmera, enceradeira…"
              classeDoCampo="campo"
              valor={form.categoria}
              onChange={escrita => trocar({ categoria: escrita })}
              itens={nomes.map(nome => ({ id: nome, nome }))}
            />
          </CampoForm>
          {novo && (
            <CampoForm label="Quantos iguais" error={erros.quantidade} hint="Cada um ganha o seu número.">
              <CampoQuantidade
                valor={quantidade}
                max={MAIS_BENS_POR_VEZ}
                onChange={quantos => trocar({ quantidade: quantos ?? 0 })}
              />
            </CampoForm>
          )}
          <CampoForm label="Marca">
            <CampoTexto {...texto('marca')} />
          </CampoForm>
          <CampoForm label="Modelo">
            <CampoTexto {...texto('modelo')} />
          </CampoForm>
        </GradeDoFormulario>
        <CamposDoTipo
          tipo={tipo}
          extras={camposExtras}
          valores={form.especificacoes}
          aoMudar={(chave, valor) =>
            mudar(atual => ({ ...atual, especificacoes: { ...atual.especificacoes, [chave]: valor } }))
          }
        />
        <GradeDoFormulario>
          <CampoForm label="De quem é">
            <Selecao
              value={form.propriedade}
              opcoes={rotulosDaPropriedade}
              aoEscolher={propriedade => trocar({ propriedade })}
            />
          </CampoForm>
          {form.propriedade === 'cliente' && (
            <CampoForm label="Cliente dono">
              <Selecao
                buscar
                ordenar
                value={form.clienteProprietarioId}
                vazio="Escolha…"
                opcoes={clientes.map(({ id, nome }) => ({ id, nome: nome ?? id }))}
                aoEscolher={clienteProprietarioId => trocar({ clienteProprietarioId })}
              />
            </CampoForm>
          )}
          {form.propriedade === 'locado' && (
            <CampoForm label="Locador">
              <CampoTexto {...texto('locador')} />
            </CampoForm>
          )}
          <CampoForm label="Importância">
            <Selecao
              value={form.criticidade}
              opcoes={rotulosDaCriticidade}
              aoEscolher={criticidade => trocar({ criticidade })}
            />
          </CampoForm>
          <CampoForm label="Preventiva a cada (dias)" hint="Em branco, não avisa.">
            <CampoQuantidade
              valor={form.preventivaCadaDias || null}
              max={3650}
              onChange={dias => trocar({ preventivaCadaDias: dias ?? 0 })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario id="identificacao" titulo="Identificação">
        {iguais.length > 0 && (
          <Aviso
            gravidade="atencao"
            papel="alert"
            acoes={
              <Botao variante="secundario" disabled={gravando} onClick={() => salvarCadastro(true)}>
                Cadastrar assim mesmo
              </Botao>
            }
          >
            Já existe com {iguais[0]!.campo === 'série' ? 'a mesma série' : 'o mesmo IMEI'}:{' '}
            {iguais
              .slice(0, 3)
              .map(
                ({ ativo }) =>
                  `${ativo.patrimonio} (${ativo.categoria}${ativo.posseNome ? `, ${ativo.posseNome}` : ''})`,
              )
              .join('; ')}
            .
          </Aviso>
        )}
        {quantidade > 1 ? (
          <CampoForm
            label="Séries, uma por linha"
            error={erros.series}
            hint={`${series.length} de ${quantidade}. Os que ficarem sem série podem recebê-la depois.`}
          >
            <CaixaDeTexto
              rows={6}
              value={form.textoSeries}
              autoComplete="off"
              aoMudar={textoSeries => trocar({ textoSeries })}
            />
          </CampoForm>
        ) : (
          <GradeDoFormulario>
            <CampoForm label="Número de série">
              <CampoTexto {...texto('serie')} />
            </CampoForm>
            <CampoForm label="IMEI">
              <CampoTexto {...texto('imei', 40)} inputMode="numeric" />
            </CampoForm>
            <CampoForm label="Plaqueta antiga">
              <CampoTexto {...texto('codigoAntigo', 60)} />
            </CampoForm>
          </GradeDoFormulario>
        )}
        {ehLinha && (
          <GradeDoFormulario>
            <CampoForm label="Número da linha">
              <CampoTexto {...texto('numeroLinha', 30)} inputMode="tel" />
            </CampoForm>
            <CampoForm label="Operadora">
              <CampoTexto {...texto('operadora', 60)} />
            </CampoForm>
          </GradeDoFormulario>
        )}
        <GradeDoFormulario>
          <CampoForm label="Lugar exato" hint="A sala, o andar ou o armário.">
            <CampoTexto {...texto('localDetalhado')} />
          </CampoForm>
          <CampoForm label="Observações" className={CAMPO_INTEIRO}>
            <CaixaDeTexto rows={2} {...texto('observacoes', 1000)} />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      {novo && (
        <SecaoDoFormulario
          id="lugar"
          titulo="Onde entra"
          descricao="Daqui em diante, cada mudança de lugar fica na história dele."
        >
          <GradeDoFormulario>
            <CampoForm label="Lugar">
              <Selecao
                value={form.destinoTipo}
                opcoes={{ almoxarifado: 'No almoxarifado', posto: 'Já está num posto' }}
                aoEscolher={destinoTipo => trocar({ destinoTipo })}
              />
            </CampoForm>
            {form.destinoTipo === 'posto' && (
              <CampoForm label="Posto" required error={erros.destinoId}>
                <Selecao
                  buscar
                  ordenar
                  value={form.destinoId}
                  vazio="Escolha…"
                  opcoes={postosAbertos}
                  aoEscolher={destinoId => trocar({ destinoId })}
                />
              </CampoForm>
            )}
          </GradeDoFormulario>
          <LinhaDeMarcar checked={imprimirEtiquetas} onChange={setImprimir}>
            Imprimir {quantidade > 1 ? 'as etiquetas' : 'a etiqueta'} depois de cadastrar
          </LinhaDeMarcar>
        </SecaoDoFormulario>
      )}
      <SecaoDoFormulario id="compra" titulo="Compra e garantia">
        <GradeDoFormulario minimo={LARGURA_ESTREITA}>
          <CampoForm label="Data da compra" error={erros.dataAquisicao}>
            <CampoData value={form.dataAquisicao} onChange={dataAquisicao => trocar({ dataAquisicao })} />
          </CampoForm>
          <CampoForm label={quantidade > 1 ? 'Valor de cada um' : 'Valor'}>
            <CampoDinheiro valueCents={form.valorCentavos} onChangeCents={valorCentavos => trocar({ valorCentavos })} />
          </CampoForm>
          <CampoForm label="Nota fiscal">
            <CampoTexto {...texto('notaFiscal', 60)} />
          </CampoForm>
          <CampoForm label="Fornecedor">
            <CampoTexto {...texto('fornecedor')} />
          </CampoForm>
          <CampoForm label="Garantia até">
            <CampoData value={form.garantiaAte} onChange={garantiaAte => trocar({ garantiaAte })} />
          </CampoForm>
          <CampoForm label="Seguradora">
            <CampoTexto {...texto('seguradora')} />
          </CampoForm>
          <CampoForm label="Apólice">
            <CampoTexto {...texto('apolice', 60)} />
          </CampoForm>
          <CampoForm label="Seguro até">
            <CampoData value={form.seguroAte} onChange={seguroAte => trocar({ seguroAte })} />
          </CampoForm>
          <CampoForm label="Valor segurado">
            <CampoDinheiro
              valueCents={form.seguroValorCentavos}
              onChangeCents={seguroValorCentavos => trocar({ seguroValorCentavos })}
            />
          </CampoForm>
        </GradeDoFormulario>
      </SecaoDoFormulario>
      <SecaoDoFormulario
        id="arquivos"
        titulo="Fotos e documentos"
        descricao={quantidade > 1 ? 'Valem para todos os bens deste cadastro.' : undefined}
      >
        <FotosDoBem
          fotos={fotos}
          aoMudar={setFotos}
          preparando={preparando}
          aoPreparar={setPreparando}
          disabled={gravando}
        />
        <DocumentosDoBem documentos={documentos} mudar={setDocumentos} disabled={gravando} />
      </SecaoDoFormulario>
    </FormularioEmJanela>
  )
}
