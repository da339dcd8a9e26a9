/*
 * Main screen for unions and agreements: five tabs over one shared set of data, plus the windows
 * for creating or importing records. A single hook loads the data and the permissions, and each
 * tab gets the same tela object. Tabs are mounted on the first visit and hidden afterwards instead
 * of removed, so they keep their local state. The header buttons depend on permission, on the open
 * tab and on the data being ready.
 */
import { Activity, type ComponentType, useState } from 'react'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { useVistaDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { OutrasAcoes } from '@/data/ui/pagina/OutrasAcoes'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { AbaDeFuncoes } from '../cargos/AbaDeFuncoes'
import { AbaDeSindicatos } from './AbaDeSindicatos'
import { FormularioDoSindicato } from './FormularioDoSindicato'
import { AbaDeInstrumentos } from './instrumentos/AbaDeInstrumentos'
import { FormularioDoInstrumento } from './instrumentos/FormularioDoInstrumento'
import { JanelaDaBiblioteca } from './instrumentos/JanelaDaBiblioteca'
import { AbaDePendencias } from './montagem/AbaDePendencias'
import { montarAPartirDosCadastros } from './montagem/montarAPartirDosCadastros'
import { AbaDePessoas } from './pessoas/AbaDePessoas'
import { type TelaDosSindicatos, useTelaDosSindicatos } from './useTelaDosSindicatos'

/**
 * One list feeds both the tab selector and the content below, so a new tab needs only an entry
 * here. montar opens 'pendencias' and 'convencoes' by these values, and the header button tests
 * 'sindicatos', so renaming one means changing those places too.
 */
const ABAS: readonly { valor: string; rotulo: string; Conteudo: ComponentType<{ tela: TelaDosSindicatos }> }[] = [
  { valor: 'convencoes', rotulo: 'Convenções', Conteudo: AbaDeInstrumentos },
  { valor: 'sindicatos', rotulo: 'Sindicatos', Conteudo: AbaDeSindicatos },
  { valor: 'funcoes', rotulo: 'Funções', Conteudo: AbaDeFuncoes },
  { valor: 'pessoas', rotulo: 'Pessoas', Conteudo: AbaDePessoas },
  { valor: 'pendencias', rotulo: 'Pendências', Conteudo: AbaDePendencias },
]

const confirmarMontagem = () =>
  pedirConfirmacao({
    titulo: 'Montar a partir dos cadastros',
    tom: 'info',
    mensagem:
      'O sistema monta os sindicatos e as convenções a partir do que já está cadastrado: as convenções do benefício (com as versões), os acordos, a categoria de cada cargo, a escolha dos postos e os CNPJs de sindicato da empresa e das fichas.\n\nSó ACRESCENTA: nada do que existe muda, e o que ele não souber decidir vira pendência, nunca palpite.',
    confirmar: 'Trazer',
    cancelar: 'Agora não',
  })

export function SindicatosPage() {
  const { tela, erro, pode } = useTelaDosSindicatos()
  const { gravar, gravando } = useGravacao()
  // A single state for the three windows, so at most one of them is open.
  const [janela, setJanela] = useState<'sindicato' | 'instrumento' | 'biblioteca' | null>(null)
  const [aba, abrirAba] = useVistaDaTela('aba', ABAS)
  // Tabs visited so far, starting with the one the screen opens on; the others are not rendered
  // until someone goes to them.
  const [vistas, setVistas] = useState([aba])
  // Sets state during render, which React allows for a component's own state, and the condition is
  // what keeps it from looping. The new tab is mounted without first painting an empty screen, as
  // an effect could do.
  if (!vistas.includes(aba)) setVistas([...vistas, aba])
  const fechar = () => setJanela(null)

  // Nothing runs until the person confirms. The tab changes only after the assembly has finished,
  // to the pending items if there are any, otherwise to the agreements; if it fails, the person
  // stays where they were.
  async function montar() {
    if (!(await confirmarMontagem())) return
    await gravar(async () => {
      const { frase, pendencias } = await montarAPartirDosCadastros(tela)
      abrirAba(pendencias.length ? 'pendencias' : 'convencoes')
      return frase
    }, 'trazer os sindicatos')
  }

  // Without edit permission this is false and the header shows no buttons. The assembly asks for
  // two more permissions, to see everyone and to change parameters.
  const acoes = pode.editar && (
    <>
      <OutrasAcoes>
        {pode.verTodos && pode.mudarParametros && (
          <Botao variante="secundario" disabled={gravando || erro !== null} onClick={montar}>
            Montar a partir dos cadastros
          </Botao>
        )}
        <Botao variante="secundario" disabled={!tela} onClick={() => setJanela('biblioteca')}>
          Importar da biblioteca
        </Botao>
      </OutrasAcoes>
      <Botao disabled={!tela} onClick={() => setJanela(aba === 'sindicatos' ? 'sindicato' : 'instrumento')}>
        {aba === 'sindicatos' ? 'Novo sindicato' : 'Nova convenção'}
      </Botao>
    </>
  )
  // Error and data are tested apart: if both are present, the message appears above tabs that
  // remain usable. The skeleton shows only while there is neither. The windows sit inside the tela
  // check because their forms need the loaded data.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Sindicatos e Convenções"
        subtitulo="Que convenção rege cada pessoa, e o que ela manda pagar."
        acoes={acoes}
      />
      <Segmentos rotulo="Partes de Sindicatos e Convenções" valor={aba} opcoes={ABAS} aoMudar={abrirAba} />
      {erro ? <ErroComTentar mensagem={erro} /> : !tela && <Esqueleto linhas={8} altura="h-10" />}
      {tela && (
        <>
          {ABAS.filter(({ valor }) => vistas.includes(valor)).map(({ valor, Conteudo }) => (
            <Activity key={valor} mode={valor === aba ? 'visible' : 'hidden'}>
              <Conteudo tela={tela} />
            </Activity>
          ))}
          {janela === 'sindicato' && <FormularioDoSindicato tela={tela} guardado={null} aoFechar={fechar} />}
          {janela === 'instrumento' && <FormularioDoInstrumento tela={tela} guardado={null} aoFechar={fechar} />}
          {janela === 'biblioteca' && <JanelaDaBiblioteca cadastros={tela} aoFechar={fechar} />}
        </>
      )}
    </Pagina>
  )
}
