/*
 * Lists the health professionals with search, filters, CSV export and, for editors, creation,
 * editing, import and the on/off switch. useAtestadosDe supplies a certificate count per
 * professional, which reaches both the row badges and the exported sheet, and stays unknown rather
 * than zero when the health records can't be read. The filtered list, visiveis, is the common
 * source for the counter, the rows and the export. Two independent states open the editing window
 * and the import window.
 */
import { FileUp, Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { COLECAO_SAUDE_DAS_AUSENCIAS, chaveDoMedico } from '@/afastamentos/atestado'
import { useLeSaude } from '@/afastamentos/ausencias/saudeDaAusencia'
import type { SaudeDaAusencia } from '@/afastamentos/tipos'
import { hoje } from '@/data/calendario/fuso'
import { exportarCsv } from '@/data/csv/csv'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { pluralizar } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoDeExportar } from '@/data/ui/pagina/BotaoDeExportar'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Painel } from '@/data/ui/pagina/Pagina'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { conselhoEmiteAfastamento, type ProfissionalDeSaude, registroNoConselho } from './cadastroDeSaude'
import { JanelaDeImportarProfissionais } from './JanelaDeImportarProfissionais'
import { JanelaDoProfissional } from './JanelaDoProfissional'
import { LinhaDoCadastro, type PropsDaAba, semRepetir, useFiltroDoCadastro } from './pecas'
import { salvarProfissional } from './salvarCadastro'

/** Sem poder ler a saúde não há contagem, o que é diferente de zero. */
function useAtestadosDe() {
  // Permission decides what is read: without it, semColecao is passed in place of the health
  // collection. The hook is still called on each render, as React requires.
  const leSaude = useLeSaude()
  const { data, carregando, erro } = useCollection<SaudeDaAusencia & { id: string }>(
    leSaude ? COLECAO_SAUDE_DAS_AUSENCIAS : semColecao,
  )
  // Records are grouped by the doctor written in them, and atestadosDe builds its key with the
  // same chaveDoMedico. Both sides must keep using that function, or the counts would stop
  // matching.
  const porChave = useMemo(() => agruparPor(data, ({ medico }) => chaveDoMedico(medico)), [data])
  // Gives 0 when the records were read and none matches, and undefined while loading, after a
  // failure or without permission. paraAPlanilha depends on the difference: it writes 0, but
  // leaves the Atestados key out for undefined.
  const atestadosDe = (profissional: ProfissionalDeSaude) =>
    leSaude && !carregando && !erro ? (porChave.get(chaveDoMedico(profissional))?.length ?? 0) : undefined
  // The error travels with the counter so that the screen can explain why the numbers are missing
  // while the list itself stays usable.
  return { atestadosDe, erro }
}

/** Com os cabeçalhos que a importação reconhece. */
const paraAPlanilha = (p: ProfissionalDeSaude, atestados: number | undefined) => ({
  Nome: p.nome,
  Conselho: p.conselho,
  Número: p.numero,
  UF: p.uf,
  Especialidade: p.especialidade,
  RQE: p.rqe,
  CPF: p.cpf,
  Telefone: p.telefone,
  'E-mail': p.email,
  Situação: p.ativo === false ? 'Inativo' : 'Ativo',
  ...(atestados !== undefined && { Atestados: atestados }),
})

/**
 * The PCMSO badge needs one period that includes today, with both end days counted and an empty
 * ate meaning still running. The certificate badge hides for 0 as well as for undefined, so here,
 * unlike in the export, the two look alike.
 */
const Selos = ({
  profissional: { conselho, pcmso },
  atestados,
}: {
  profissional: ProfissionalDeSaude
  atestados?: number
}) => (
  <>
    {pcmso?.some(({ de, ate }) => de <= hoje() && (!ate || hoje() <= ate)) && <Selo tom="info">Coordena o PCMSO</Selo>}
    {!conselhoEmiteAfastamento(conselho) && <Selo semPonto>não assina afastamento</Selo>}
    {!!atestados && <Selo semPonto>{pluralizar(atestados, 'atestado', 'atestados')}</Selo>}
  </>
)

export function AbaDosProfissionais({ profissionais, locais, podeEditar }: PropsDaAba) {
  const { filtro, escolha, daSituacao, naSituacao, daBarra } = useFiltroDoCadastro('conselho', 'especialidade')
  // undefined means closed, null means a new record and an object means editing that one, so the
  // render test compares with undefined instead of checking for truthiness.
  const [aberto, setAberto] = useState<ProfissionalDeSaude | null>()
  const [importando, setImportando] = useState(false)
  const { atestadosDe, erro } = useAtestadosDe()
  const { gravar } = useGravacao()
  // Turns the place ids stored in each professional into names for the row. An id that is not in
  // locais yields undefined among the details.
  const localDe = useMemo(() => mapaPorId(locais), [locais])
  // The '' in each pair makes an empty filter accept everyone. The search looks at the name and
  // also at the council registration and the specialty, joined into one extra text.
  const visiveis = buscarEOrdenar(
    profissionais.filter(
      p =>
        naSituacao(p) &&
        ['', p.conselho].includes(filtro.conselho) &&
        ['', p.especialidade].includes(filtro.especialidade),
    ),
    filtro.busca,
    ({ nome }) => nome,
    { extraDe: p => `${registroNoConselho(p)} ${p.especialidade ?? ''}` },
  )
  const acoesDe = (p: ProfissionalDeSaude) => ({
    editar: () => setAberto(p),
    // A missing ativo counts as active, so the first click writes false and the next one true. The
    // whole record is sent with that single change, next to the version it started from.
    alternar: () =>
      gravar(() => salvarProfissional({ ...p, ativo: p.ativo === false }, p), 'gravar o profissional', p.id),
  })
  // Exports what the filters leave visible, in the same order, and not the whole register. With
  // nothing visible the export button is disabled, so this isn't run on an empty list from there.
  const baixar = () =>
    exportarCsv(
      visiveis.map(p => paraAPlanilha(p, atestadosDe(p))),
      `profissionais-de-saude-${hoje()}`,
    )

  return (
    <>
      <div className="flex flex-wrap gap-2">
        {podeEditar && (
          <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberto(null)}>
            Novo profissional
          </Botao>
        )}
        <OutrasAcoes>
          {podeEditar && (
            <Botao variante="secundario" icone={<FileUp aria-hidden size={16} />} onClick={() => setImportando(true)}>
              Importar planilha
            </Botao>
          )}
          <BotaoDeExportar disabled={!visiveis.length} exportar={baixar} />
        </OutrasAcoes>
      </div>
      <FiltrosDaLista
        busca={<CaixaDeBusca {...escolha('busca')} placeholder="Nome, registro ou especialidade…" />}
        filtros={[
          daSituacao,
          { rotulo: 'Conselho', ...escolha('conselho'), opcoes: semRepetir(profissionais.map(p => p.conselho)) },
          {
            rotulo: 'Especialidade',
            ...escolha('especialidade'),
            opcoes: semRepetir(profissionais.map(p => p.especialidade)),
            todos: 'Todas',
          },
        ]}
        mostrando={visiveis.length}
        total={profissionais.length}
        nomeDoItem={['profissional', 'profissionais']}
        {...daBarra}
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'contar os atestados de cada profissional')} />}
      <Painel>
        {!visiveis.length && (
          <MensagemVazia
            message={
              profissionais.length ? 'Nenhum profissional com esse filtro.' : 'Nenhum profissional de saúde cadastrado.'
            }
          />
        )}
        <ListaLonga itens={visiveis} idDe={({ id }) => id} alturaDoItem={62}>
          {p => (
            <LinhaDoCadastro
              cadastro={p}
              selos={<Selos profissional={p} atestados={atestadosDe(p)} />}
              detalhes={[
                registroNoConselho(p),
                p.especialidade,
                p.telefone,
                ...(p.locais ?? []).map(id => localDe.get(id)?.nome),
              ]}
              acoes={podeEditar ? acoesDe(p) : undefined}
            />
          )}
        </ListaLonga>
      </Painel>
      {aberto !== undefined && (
        <JanelaDoProfissional profissional={aberto} locais={locais} aoFechar={() => setAberto(undefined)} />
      )}
      {importando && (
        <JanelaDeImportarProfissionais profissionais={profissionais} aoFechar={() => setImportando(false)} />
      )}
    </>
  )
}
