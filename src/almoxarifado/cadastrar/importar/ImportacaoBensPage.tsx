/*
 * Takes a person through importing bens from a spreadsheet in three steps: choose the file, check
 * it, see the result. The step follows from planilha and resultado, and andamento marks the import
 * in between. ler fills planilha, ConferirPlanilha gives the analysed linhas to importar, and
 * importar fills resultado; recomecar empties both and returns to the first step. The ativos
 * collection serves twice: as the acervo for the check before the import, and as the source of the
 * new bens for the labels window after it.
 */
import { useState } from 'react'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { AreaDaPlanilha } from '@/data/planilha/AreaDaPlanilha'
import { BarraDeAndamento } from '@/data/trabalho/BarraDeAndamento'
import type { Andamento } from '@/data/trabalho/emFatias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, SecaoDaPagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { useNavegar } from '@/shell/inicio/navegar'
import { useLugaresDoAlmox } from '../../dados/useLugaresDoAlmox'
import { JanelaDeEtiquetasDeBens } from '../../etiquetar/JanelaDeEtiquetasDeBens'
import { quantosPorExtenso } from '../../saldos/quantidades'
import { useTiposDeBem } from '../bem/useTiposDeBem'
import { type LinhaDaImportacao, type OQueFazerComRepetidos, resumoDaImportacao } from './analisarLinhas'
import { CartaoDoResumo } from './CartaoDoResumo'
import { ConferirPlanilha } from './ConferirPlanilha'
import { type Importados, importarBens } from './importarBens'
import { lerPlanilhaDeBens, type PlanilhaDeBens } from './lerPlanilhaDeBens'
import { type PassoDaImportacao, PassosDaImportacao } from './PassosDaImportacao'

export function ImportacaoBensPage() {
  const { ator } = useAuth()
  const notificar = useToast()
  const navegar = useNavegar()
  const [lendo, setLendo] = useState(false)
  const [planilha, setPlanilha] = useState<PlanilhaDeBens | null>(null)
  // Not null only while bens are being written. Besides feeding the bar, it hides the checking
  // step and switches off the ativos reading below.
  const [andamento, setAndamento] = useState<Andamento | null>(null)
  const [resultado, setResultado] = useState<Importados | null>(null)
  const [etiquetando, setEtiquetando] = useState(false)
  // Refazer a análise a cada bem gravado travaria a página.
  const ativos = useCollection(andamento ? semColecao : 'ativos')
  const { postos, postoPorId } = useLugaresDoAlmox()
  const tipos = useTiposDeBem()
  // The check compares the sheet with the ativos, so it waits for this reading and does not open
  // if the reading fails.
  const { carregando, erro } = estadoDasLeituras(ativos)
  // resultado comes first because planilha is still set after the import.
  const passo: PassoDaImportacao = resultado ? 'pronto' : planilha ? 'conferir' : 'arquivo'

  // With planilha null, ConferirPlanilha leaves the page, so the columns and answers given for one
  // sheet do not pass to the next.
  function recomecar() {
    setPlanilha(null)
    setResultado(null)
  }

  async function ler(arquivo: File) {
    setLendo(true)
    // Emptied before the reading, so a file that fails leaves the page on the first step and not
    // on an older sheet.
    recomecar()
    try {
      const lida = await lerPlanilhaDeBens(arquivo)
      // A sheet with no rows never becomes planilha, so the checking step can count on at least
      // one.
      if (lida.linhas.length) setPlanilha(lida)
      else notificar('A planilha não tem nenhuma linha de dados (só cabeçalho, ou está vazia).', 'error')
    } catch (falha) {
      // The person gets one plain sentence; the actual cause goes only to the console.
      console.warn('[patrimônio] planilha', falha)
      notificar('Não consegui ler este arquivo. Ele precisa ser .xlsx, .xls ou .csv.', 'error')
    } finally {
      // Covers the three outcomes: read, empty and failed.
      setLendo(false)
    }
  }

  async function importar(linhas: readonly LinhaDaImportacao[], duplicata: OQueFazerComRepetidos) {
    // Counted from the same linhas that importarBens gets, so the total of the bar belongs to this
    // import.
    const { fichas: total } = resumoDaImportacao(linhas)
    if (!planilha || !total) return notificar('Não há nenhuma linha para importar.', 'error')
    // Trouble along the way comes back in the result, as falhas, interrompido and motivo, so what
    // was already written can still be shown.
    const feito = await importarBens({
      planilha,
      linhas,
      duplicata,
      // A posto that is not found, or has no client, gives null.
      clienteDoPosto: id => postoPorId.get(id)?.clienteId || null,
      autor: ator,
      // The total stays fixed while feitos grows: with 40 fichas, 10 done gives { feitos: 10,
      // total: 40 }. The first call is what swaps the checking step for the bar.
      aoAndar: feitos => setAndamento({ feitos, total }),
    })
    // Turns the ativos reading on again; without it the new bens would not be found below and the
    // labels button would stay disabled.
    setAndamento(null)
    if (feito.interrompido) notificar(`A importação parou: ${feito.motivo}. O que já entrou está no sistema.`, 'error')
    // Set even when the import stopped halfway, since the bens that got in still have to be
    // counted and labelled.
    setResultado(feito)
  }

  // The result has only ids; the full bens come from the collection and may take a moment to
  // arrive. Until then this list is empty or partial, and the labels button waits for at least
  // one. Before there is a resultado nothing matches.
  const importados = ativos.data.filter(({ id }) => resultado?.ids.includes(id))
  return (
    <Pagina>
      <TituloDaPagina subtitulo="Traga de uma planilha os bens que a empresa já tem. Cada um ganha o seu número." />
      <PassosDaImportacao atual={passo} />
      {erro && <ErroComTentar mensagem={erro} />}
      {passo === 'arquivo' && (
        <SecaoDaPagina>
          <AreaDaPlanilha rotulo="Planilha de bens" lendo={lendo} aoEscolher={ler} />
          <p className="mt-3 text-sm text-slate-600">
            Qualquer planilha serve, com um equipamento por linha: as colunas são reconhecidas e você confere antes.
            Nada é gravado agora.
          </p>
        </SecaoDaPagina>
      )}
      {andamento && <BarraDeAndamento rotulo="Cadastrando os bens" andamento={andamento} />}
      {planilha && !resultado && !erro && (
        <div hidden={!!andamento} className="flex flex-col gap-4">
          {carregando ? (
            <Esqueleto linhas={6} altura="h-12" />
          ) : (
            <ConferirPlanilha
              planilha={planilha}
              tipos={tipos}
              acervo={ativos.data}
              postos={postos}
              importando={!!andamento}
              aoImportar={importar}
              aoTrocarPlanilha={recomecar}
            />
          )}
        </div>
      )}
      {resultado && (
        <>
          <div className="grid grid-cols-2 gap-3 sm:max-w-md">
            <CartaoDoResumo
              destaque
              tom="verde"
              valor={resultado.criados}
              titulo={resultado.criados === 1 ? 'bem cadastrado' : 'bens cadastrados'}
            />
            <CartaoDoResumo valor={resultado.falhas.length} titulo="com falha" />
          </div>
          {resultado.interrompido && (
            <Aviso gravidade="impede">
              A importação parou antes do fim: {resultado.motivo}. Escolha a mesma planilha de novo: o que já entrou não
              se repete.
            </Aviso>
          )}
          {resultado.repetidos > 0 && (
            <Aviso gravidade="info">
              {quantosPorExtenso(resultado.repetidos, 'bem já tinha entrado', 'bens já tinham entrado')} desta mesma
              planilha, por você ou por outra pessoa: não se repetiu nada. Se são mesmo outros, importe-a de novo com
              "Cadastrar mesmo assim".
            </Aviso>
          )}
          {resultado.falhas.length > 0 && (
            <Aviso gravidade="atencao">
              {quantosPorExtenso(resultado.falhas.length, 'bem não foi gravado', 'bens não foram gravados')}:
              <ul className="mt-1 list-disc pl-4">
                {resultado.falhas.map(({ linha, erro: motivo }, i) => (
                  <li key={i}>
                    {linha}: {motivo}
                  </li>
                ))}
              </ul>
            </Aviso>
          )}
          <div className="flex flex-wrap gap-2">
            <Botao disabled={!importados.length} onClick={() => setEtiquetando(true)}>
              Imprimir as etiquetas
            </Botao>
            <Botao variante="secundario" onClick={() => void navegar('/app/equipamentos')}>
              Ver o patrimônio
            </Botao>
            <Botao variante="secundario" onClick={recomecar}>
              Importar outra planilha
            </Botao>
          </div>
        </>
      )}
      {etiquetando && <JanelaDeEtiquetasDeBens ativos={importados} aoFechar={() => setEtiquetando(false)} />}
    </Pagina>
  )
}
