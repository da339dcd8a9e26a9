/*
 * Lets a person decide which of the company's rubricas each payroll verba goes out with, and shows
 * what the system linked or can link by itself. The comparison arrives ready in `rubricas.quadro`,
 * whose groups feed the indicators, the notices and the filter tabs. Choices made in the rows wait
 * in local state, are reduced to the valid ones in `escolhidas`, and reach `useLigacoes` only when
 * the person saves. The same hook carries out automatic linking and undoing, and its `ocupado`
 * flag holds back the other buttons that write links meanwhile.
 */
import { Printer } from 'lucide-react'
import { useState } from 'react'
import { abrirPapel } from '@/data/papel/abrir'
import { pluralizar } from '@/data/texto/basico'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { codigoEscolhido, rascunhoDeRubricaPropria, rubricaEmDuasVerbas } from '../ligacoes/escolhas'
import { destaquesDasLigacoes, NOTA_DAS_LIGACOES, papelDasLigacoes } from '../ligacoes/papelDasLigacoes'
import { nomeDaVerba, rubricaDaVerba } from '../rubricaDaEmpresa'
import type { CamposDaRubrica } from '../tabela/validarRubrica'
import { JanelaDeCriarRubrica } from './JanelaDeCriarRubrica'
import { LinhaDaVerba } from './LinhaDaVerba'
import { useLigacoes } from './useLigacoes'
import type { RubricasNaTela } from './useRubricasDaEmpresa'

/**
 * Each entry pairs the tab's label with the name of a group in `quadro`. The `as const` keeps
 * those names as literals, so a group that doesn't exist there is a compile error.
 */
const FILTROS = {
  decidir: ['Pedem decisão', 'conferir'],
  batem: ['Batem 100%', 'batem'],
  ligadas: ['Já decididas', 'mantidas'],
  sem: ['Sem rubrica de vocês', 'semEquivalente'],
  todas: ['Todas as verbas', 'sugestoes'],
} as const

type Filtro = keyof typeof FILTROS

/**
 * Stacks the notices about links, each appearing only when its own list or count has something.
 * Several can show at once, with refusals first.
 */
function AvisosDasLigacoes({
  rubricas,
  ligacoes,
}: {
  rubricas: RubricasNaTela
  ligacoes: ReturnType<typeof useLigacoes>
}) {
  const { automaticas, batemDecididas, batemSemAceite } = rubricas.quadro
  // Counts over all the suggestions, whatever tab is open, the verbas for which no rubrica is
  // found in the company's rows.
  const semCodigo = rubricas.quadro.sugestoes.filter(({ verba }) => !rubricaDaVerba(rubricas.linhas, verba)).length
  // Takes just the length of the list, so it serves groups of different types.
  const batem = ({ length }: unknown[]) => pluralizar(length, 'verba bate 100%', 'verbas batem 100%')
  // Without permission to link this yields false, and the notice shows its text with no button.
  const botao = (rotulo: string, agir: () => void) =>
    rubricas.podeLigar && (
      <Botao variante="secundario" disabled={ligacoes.ocupado} onClick={agir}>
        {rotulo}
      </Botao>
    )
  // The argument of `ligarSozinho` says whether people's decisions are set aside: "Ligar agora"
  // passes false and leaves them, while "Esquecer as decisões e ligar" passes true.
  return (
    <>
      {ligacoes.recusadas.map(({ verba, motivo }) => (
        <Aviso key={verba} gravidade="impede">
          {nomeDaVerba(verba)}: {motivo}
        </Aviso>
      ))}
      {semCodigo > 0 && (
        <Aviso gravidade="info">
          {pluralizar(semCodigo, 'verba sai', 'verbas saem')} sem código no contracheque: o do sistema só vale depois
          que a rubrica padrão entra na tabela, em eSocial → Rubricas.
        </Aviso>
      )}
      {ligacoes.ligadasAgora > 0 && (
        <Aviso gravidade="certo" papel="status" acoes={botao('Desfazer', ligacoes.desfazer)}>
          O sistema ligou {pluralizar(ligacoes.ligadasAgora, 'verba', 'verbas')} agora.
        </Aviso>
      )}
      {automaticas.length > 0 && (
        <Aviso gravidade="info" acoes={botao('Ligar agora', () => ligacoes.ligarSozinho(false))}>
          {batem(automaticas)} com rubricas já aceitas pelo governo: o sistema liga na rodada da noite.
          {batemSemAceite.length > 0 && ` Mais ${batemSemAceite.length} só depois do aceite, ou pela sua escolha.`}
        </Aviso>
      )}
      {batemDecididas.length > 0 && (
        <Aviso gravidade="info" acoes={botao('Esquecer as decisões e ligar', () => ligacoes.ligarSozinho(true))}>
          {batem(batemDecididas)}, mas uma pessoa decidiu de outro jeito: o sistema não mexe.
        </Aviso>
      )}
    </>
  )
}

export function AbaDasVerbas({ rubricas }: { rubricas: RubricasNaTela }) {
  const { quadro, linhas, empresa, empresaId, podeLigar } = rubricas
  const notify = useToast()
  const ligacoes = useLigacoes(empresaId)
  // Opens on the verbas that ask for a decision, if there are any. The initial value is used just
  // on the first render, so the tab stays put when saving empties that group.
  const [filtro, setFiltro] = useState<Filtro>(quadro.conferir.length ? 'decidir' : 'todas')
  // Holds the raw value of each row's list, by verba. It may keep an entry that no longer applies,
  // so read `escolhidas` when it matters what will be saved.
  const [escolhas, setEscolhas] = useState<Record<string, string>>({})
  // Null keeps the creation window closed; a draft opens it already filled in.
  const [rascunho, setRascunho] = useState<CamposDaRubrica | null>(null)

  // `codigoEscolhido` turns the raw value into the code to save, and verbas without one drop out.
  // The list covers all the suggestions, not just the open tab, so choices made in another tab are
  // saved and counted too.
  const escolhidas = quadro.sugestoes.flatMap(sugestao => {
    const { verba } = sugestao
    const codigo = codigoEscolhido(sugestao, escolhas[verba])
    return codigo ? { verba, codigo } : []
  })
  // When two verbas were given the same rubrica this is the phrase to show, and while it exists
  // the save button stays disabled.
  const repetida = rubricaEmDuasVerbas(escolhidas)
  const visiveis = quadro[FILTROS[filtro][1]]

  // `abrirPapel` hands back a text when the report couldn't be opened, and that text goes to the
  // person as an error. The report takes the whole `quadro`, not the filtered rows.
  function imprimir() {
    const problema = abrirPapel(papelDasLigacoes(quadro, empresa), 'o relatório das verbas e rubricas')
    if (problema) notify(problema, 'error')
  }

  // The rows test `mantidas` and `semEquivalente` with `includes`, which compares by reference:
  // the groups of `quadro` must share the same suggestion objects, and copying one would silently
  // lose its mark. A row gets its raw choice only if it survived in `escolhidas`, otherwise an
  // empty one, so the list never displays something that wouldn't be saved. The choices are
  // cleared by the callback given to `salvar`, not on the click.
  return (
    <div aria-busy={ligacoes.ocupado} className="flex flex-col gap-4">
      <Indicadores itens={destaquesDasLigacoes(quadro)} />
      <AvisosDasLigacoes rubricas={rubricas} ligacoes={ligacoes} />
      <div className="flex flex-wrap items-center justify-between gap-3">
        <Segmentos
          rotulo="Quais verbas"
          valor={filtro}
          aoMudar={setFiltro}
          opcoes={Object.entries(FILTROS).map(([valor, [rotulo, grupo]]) => ({
            id: valor as Filtro,
            nome: `${rotulo} (${quadro[grupo].length})`,
          }))}
        />
        <div className="flex flex-wrap gap-2">
          <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimir}>
            Imprimir
          </Botao>
          {podeLigar && (
            <Botao
              disabled={!escolhidas.length || !!repetida || ligacoes.ocupado}
              onClick={() => ligacoes.salvar(escolhidas, () => setEscolhas({}))}
            >
              Salvar as escolhas{escolhidas.length > 0 && ` (${escolhidas.length})`}
            </Botao>
          )}
        </div>
      </div>
      {repetida && (
        <Aviso gravidade="impede" papel="alert">
          {repetida}
        </Aviso>
      )}
      {filtro === 'decidir' && visiveis.length > 0 && (
        <p className="text-sm text-slate-600">
          Estas saem com os códigos do sistema ({quadro.deHoje.join(', ')}…) até alguém escolher os de vocês (
          {quadro.exemplos.join(', ')}…).
        </p>
      )}
      <Painel>
        <ul className="divide-y divide-slate-100">
          {visiveis.map(sugestao => (
            <LinhaDaVerba
              key={sugestao.verba}
              sugestao={sugestao}
              mantida={quadro.mantidas.includes(sugestao)}
              ligadaPeloSistema={quadro.ligadas.some(({ verba, pelo }) => pelo && verba === sugestao.verba)}
              escolha={escolhidas.some(({ verba }) => verba === sugestao.verba) ? escolhas[sugestao.verba]! : ''}
              escolher={podeLigar ? codigo => setEscolhas({ ...escolhas, [sugestao.verba]: codigo }) : undefined}
              criar={
                quadro.semEquivalente.includes(sugestao)
                  ? () => setRascunho(rascunhoDeRubricaPropria(sugestao, linhas))
                  : undefined
              }
            />
          ))}
        </ul>
        {!visiveis.length && <MensagemVazia message="Nenhuma verba neste grupo." />}
      </Painel>
      <p className="text-xs text-slate-600">{NOTA_DAS_LIGACOES}</p>
      {rascunho && (
        <JanelaDeCriarRubrica empresaId={empresaId} rascunho={rascunho} aoFechar={() => setRascunho(null)} />
      )}
    </div>
  )
}
